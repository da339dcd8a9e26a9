/*
 * Holds the two halves of a document folder: a form that sends a new document and a list of those
 * belonging to one owner. They share no state; the form hands the file to the caller's guardar,
 * while the list reads the collection by the owner's field. Both take the labels of the document
 * types from the caller. Documents are archived rather than deleted here, and archived ones stay
 * in the list, after the others.
 */
import { onde } from '@nuvem/cliente/banco'
import { Archive, ArchiveRestore, FileText, Paperclip } from 'lucide-react'
import { useRef, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { diaBr } from '../calendario/textos'
import { updateItem } from '../gravacao/itens'
import { useCollection } from '../leituras/ganchos'
import { juntarClasses } from '../texto/basico'
import { useToast } from '../ui/avisos/toasts'
import { CampoForm } from '../ui/formulario/CampoForm'
import { CampoTexto } from '../ui/formulario/CampoTexto'
import { ErroComTentar } from '../ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '../ui/formulario/linhas'
import { Selecao } from '../ui/formulario/Selecao'
import { GradeDoFormulario } from '../ui/formulario/secoes'
import { Botao, BotaoIcone } from '../ui/pagina/Botao'
import { Esqueleto } from '../ui/pagina/Esqueleto'
import type { DocumentoGuardado } from './documentoGuardado'
import { SeletorDeArquivo } from './SeletorDeArquivo'
import { tamanhoEmTexto } from './tamanho'
import { VisualizadorDeAnexo } from './VisualizadorDeAnexo'

interface PropsDoNovo<Tipo extends string> {
  /** O aviso do envio diz "… anexada": os nomes são todos femininos. */
  tipos: Readonly<Record<Tipo, string>>
  /**
   * Has to reject when the upload fails: a resolved promise is taken as success, which clears the
   * note and announces the document as attached.
   */
  guardar: (envio: { tipo: Tipo; arquivo: File; observacao: string; por: string }) => Promise<void>
}

/**
 * Choosing the file sends it at once, with no separate submit step, so the type and the note have
 * to be filled in before the file is picked.
 */
export function NovoDocumento<Tipo extends string>({ tipos, guardar }: PropsDoNovo<Tipo>) {
  // The order of the keys is the order of the options, and the first one starts selected, so tipos
  // needs at least one entry.
  const opcoes = Object.keys(tipos) as Tipo[]
  const { ator } = useAuth()
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  const [tipo, setTipo] = useState(opcoes[0]!)
  const [observacao, setObservacao] = useState('')
  const [enviando, setEnviando] = useState(false)

  // Works with the type and note of the render in which the file was chosen; changing the type
  // during the upload alters neither what is stored nor the notice.
  async function enviar(arquivo: File) {
    // Disables the button until the attempt ends, so a second file cannot be picked over the
    // first.
    setEnviando(true)
    try {
      await guardar({ tipo, arquivo, observacao, por: ator?.nome ?? '' })
      // Cleared after success alone: when the upload fails, the note is still there for the next
      // try. The type stays selected either way.
      setObservacao('')
      notify(`${tipos[tipo]} anexada: ${arquivo.name}`)
    } catch (erro) {
      // An error without a message, or something thrown that is not an Error, falls back to the
      // general phrase instead of showing an empty notice.
      notify((erro instanceof Error && erro.message) || 'Não consegui enviar o documento.', 'error')
    } finally {
      // Runs on failure too; otherwise the button would stay disabled.
      setEnviando(false)
    }
  }

  return (
    <GradeDoFormulario>
      <CampoForm label="O que é">
        <Selecao
          value={tipo}
          aoEscolher={valor => setTipo(opcoes.find(outro => outro === valor) ?? tipo)}
          opcoes={opcoes.map(opcao => ({ id: opcao, nome: tipos[opcao] }))}
        />
      </CampoForm>
      <CampoForm label="Observação">
        <CampoTexto value={observacao} autoComplete="off" aoMudar={setObservacao} />
      </CampoForm>
      <SeletorDeArquivo
        ref={seletor}
        aria-label="Arquivo do documento"
        aoEscolher={([arquivo]) => void enviar(arquivo)}
      />
      <Botao
        variante="secundario"
        icone={<Paperclip aria-hidden size={16} />}
        className="self-end"
        disabled={enviando}
        onClick={() => seletor.current?.click()}
      >
        {enviando ? 'Enviando…' : 'Escolher o arquivo'}
      </Botao>
    </GradeDoFormulario>
  )
}

interface PropsDaLista {
  colecao: string
  /**
   * Field and value of the equality filter, so one list serves different kinds of owner within
   * whichever collection is given.
   */
  dono: [campo: string, id: string]
  /**
   * A stored type that is absent here appears as "Documento". The check uses own keys, so a type
   * named like an inherited member, such as "constructor", does not match by accident.
   */
  tipos: Readonly<Record<string, string>>
}

export function ListaDeDocumentos({ colecao, dono: [campo, donoId], tipos }: PropsDaLista) {
  const notify = useToast()
  const { data, carregando, erro: falha } = useCollection<DocumentoGuardado>(colecao, onde(campo, '==', donoId))
  // The document being viewed, as it was when clicked. Null leaves the viewer without an address,
  // and it then renders nothing.
  const [aberto, setAberto] = useState<DocumentoGuardado | null>(null)
  // Sorts a copy, leaving the hook's data untouched. False counts as 0 and true as 1, so active
  // documents come first; within each group the newest leads. The dates are compared as text,
  // which matches time order for ISO strings: 2024-03-10 comes before 2024-02-28.
  const documentos = data.toSorted(
    (a, b) => Number(a.arquivado) - Number(b.arquivado) || b.enviadoEm.localeCompare(a.enviadoEm),
  )

  // Toggles the flag, so the same button archives and restores. Nothing is changed locally; the
  // row follows what the collection returns.
  async function arquivar({ id, arquivado }: DocumentoGuardado) {
    try {
      await updateItem(colecao, id, { arquivado: !arquivado })
    } catch (erro) {
      notify(mensagemDeErro(erro, 'arquivar o documento'), 'error')
    }
  }

  // Failure is tested first, so that an empty result caused by an error is not announced as an
  // empty folder.
  if (falha) return <ErroComTentar mensagem={mensagemDeErro(falha, 'ler os documentos')} />
  // The skeleton appears while there is nothing to show; if documents are already at hand during a
  // load, the list stays on screen.
  if (carregando && documentos.length === 0) return <Esqueleto />
  if (documentos.length === 0) return <NotaDoFormulario>Nenhum documento ainda.</NotaDoFormulario>
  return (
    <>
      <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200">
        {documentos.map(documento => {
          // The icon shows what the click will do, not the current state.
          const Icone = documento.arquivado ? ArchiveRestore : Archive
          return (
            <li key={documento.id} className="flex items-center gap-3 py-1.5 pr-1.5 pl-3 text-sm">
              <FileText aria-hidden size={18} className="shrink-0 text-slate-400" />
              <div className={juntarClasses('min-w-0 flex-1', documento.arquivado && 'apagado')}>
                <button
                  type="button"
                  className="block max-w-full truncate text-left font-medium text-marca-700 hover:underline"
                  onClick={() => setAberto(documento)}
                >
                  {documento.nome}
                </button>
                <p className="text-xs break-words text-slate-600">
                  {[
                    Object.hasOwn(tipos, documento.tipo) ? tipos[documento.tipo] : 'Documento',
                    tamanhoEmTexto(documento.tamanhoBytes),
                    `${diaBr(documento.enviadoEm)}, ${documento.enviadoPor}`,
                    documento.arquivado && 'arquivado',
                    documento.observacao,
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </div>
              <BotaoIcone
                title={`${documento.arquivado ? 'Tirar do arquivo' : 'Arquivar'} ${documento.nome}`}
                onClick={() => void arquivar(documento)}
              >
                <Icone aria-hidden size={16} />
              </BotaoIcone>
            </li>
          )
        })}
      </ul>
      <VisualizadorDeAnexo url={aberto?.arquivoUrl} titulo={aberto?.nome} aoFechar={() => setAberto(null)} />
    </>
  )
}
