/*
 * Lists the certificate types of a supplier, each with a box that says whether it is required and,
 * when it is, its validity, state and file. Requirements and validity dates go into the form's
 * draft through mudar and wait for the form to be saved. Files take another path: they are
 * attached at once to the stored supplier, so they need a record that already exists.
 */
import { Eye, LoaderCircle, Paperclip } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { MarcaDeGravidade } from '@/data/ui/avisos/gravidade'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  ESTADOS_DA_CERTIDAO,
  estadoDaCertidao,
  TIPOS_DE_CERTIDAO,
  tiposQueContam,
  validadeDaCertidao,
} from './certidoes'
import { anexarCertidao } from './gravarFornecedor'
import type { RascunhoDoFornecedor } from './registroDoFornecedor'
import type { Fornecedor } from './tipos'

/**
 * Attaches, swaps and shows the file of one certificate type. It works on the stored supplier and
 * not on the draft, and what it shows after an upload depends on the parent passing in a fresh
 * fornecedor.
 */
function ArquivoDaCertidao({ fornecedor, tipo }: { fornecedor: Fornecedor; tipo: string }) {
  const { gravar, gravando } = useGravacao()
  // The visible button clicks this file input through the ref.
  const seletor = useRef<HTMLInputElement>(null)
  const [vendo, setVendo] = useState(false)
  const anexado = fornecedor.certidoesArquivos?.[tipo]

  // The returned sentence goes back to gravar as the result of the action; a failed upload rejects
  // before reaching it.
  async function anexar(arquivo: File) {
    await anexarCertidao(fornecedor.id, tipo, arquivo)
    return `Certidão anexada: ${arquivo.name}`
  }

  return (
    <>
      {anexado && (
        <Botao
          variante="escritorio"
          icone={<Eye aria-hidden size={14} />}
          title={`Anexada em ${diaBr(anexado.em)}: ${anexado.nome} — clique para ver`}
          onClick={() => setVendo(true)}
        >
          <span className="max-w-40 truncate">{anexado.nome}</span>
        </Botao>
      )}
      <Botao
        variante="escritorio"
        disabled={gravando}
        icone={
          gravando ? (
            <LoaderCircle aria-hidden size={14} className="animate-spin" />
          ) : (
            <Paperclip aria-hidden size={14} />
          )
        }
        onClick={() => seletor.current?.click()}
      >
        {anexado ? 'Trocar arquivo' : 'Anexar arquivo'}
      </Botao>
      <SeletorDeArquivo
        ref={seletor}
        accept="application/pdf,image/*"
        aoEscolher={([arquivo]) => gravar(() => anexar(arquivo), 'anexar a certidão')}
      />
      <VisualizadorDeAnexo url={vendo ? anexado?.url : null} aoFechar={() => setVendo(false)} />
    </>
  )
}

interface Props {
  rascunho: RascunhoDoFornecedor
  /** Como está guardado agora: o arquivo anexado vale sem esperar o "Salvar". */
  guardado?: Fornecedor
  /**
   * Receives a partial change that the form spreads over its draft. Lists are replaced whole, so a
   * change must carry the entire new list.
   */
  mudar: (mudanca: RascunhoDoFornecedor) => void
}

export function CertidoesDoFornecedor({ rascunho, guardado, mudar }: Props) {
  const exigidas = tiposQueContam(rascunho)
  // The documents of the other types, used both to drop a type and to replace its entry without
  // leaving a duplicate.
  const semA = (tipo: string) => rascunho.documentos?.filter(({ id }) => id !== tipo) ?? []
  // Unmarking a type removes its requirement and its validity entry in a single change, since two
  // calls in a row would each start from the same old draft. Unmarking A from A and B leaves B
  // required and only the other types' documents.
  const exigir = (tipo: string, exigida: boolean) =>
    mudar(
      exigida
        ? { documentosExigidos: [...exigidas, tipo] }
        : { documentosExigidos: exigidas.filter(outra => outra !== tipo), documentos: semA(tipo) },
    )
  // The state is judged from the draft's dates and the stored files, because a file attached while
  // the form is open is not in the draft.
  const comArquivos = { ...rascunho, certidoesArquivos: guardado?.certidoesArquivos }
  return (
    <ul className="divide-y divide-slate-200">
      {TIPOS_DE_CERTIDAO.map(({ id, nome, ajuda }) => {
        const { rotulo, gravidade } = ESTADOS_DA_CERTIDAO[estadoDaCertidao(comArquivos, id, hoje())]
        return (
          <li key={id} className="flex flex-col gap-2 py-2">
            <LinhaDeMarcar checked={exigidas.includes(id)} detalhe={ajuda} aoMudar={exigida => exigir(id, exigida)}>
              {nome}
            </LinhaDeMarcar>
            {exigidas.includes(id) && (
              <div className="flex flex-wrap items-end gap-3 pl-7">
                <CampoForm label={`Validade (${nome})`} className="w-48">
                  <CampoData
                    value={validadeDaCertidao(rascunho, id)}
                    aoMudar={validade =>
                      mudar({ documentosExigidos: exigidas, documentos: [...semA(id), { id, validade }] })
                    }
                  />
                </CampoForm>
                <div className="flex min-h-10 flex-wrap items-center gap-2 text-xs text-slate-600">
                  <MarcaDeGravidade gravidade={gravidade} />
                  <span className="mr-2">{rotulo}</span>
                  {guardado ? (
                    <ArquivoDaCertidao fornecedor={guardado} tipo={id} />
                  ) : (
                    'grave o cadastro para anexar o arquivo'
                  )}
                </div>
              </div>
            )}
          </li>
        )
      })}
    </ul>
  )
}
