import { onde } from '@nuvem/cliente/banco'
import { Archive, ArchiveRestore, FileText, Paperclip } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  type DocumentoDoCliente,
  enviarDocumentoDoCliente,
  nomeDoTipoDeDocumento,
  TIPOS_DE_DOCUMENTO,
  type TipoDeDocumentoDoCliente,
} from './documentosDoCliente'

const TIPOS = Object.keys(TIPOS_DE_DOCUMENTO) as TipoDeDocumentoDoCliente[]

export const DocumentosDoCliente = ({ clienteId }: { clienteId: string | null }) => (
  <SecaoDoFormulario id="documentos" titulo="Documentos" descricao="Arquivos de até 10 MB. Cada um grava na hora.">
    {clienteId ? (
      <>
        <NovoDocumento clienteId={clienteId} />
        <ListaDeDocumentos clienteId={clienteId} />
      </>
    ) : (
      <NotaDoFormulario>Salve o cliente primeiro; depois os documentos dele entram aqui.</NotaDoFormulario>
    )}
  </SecaoDoFormulario>
)

function NovoDocumento({ clienteId }: { clienteId: string }) {
  const { ator } = useAuth()
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  const [tipo, setTipo] = useState(TIPOS[0]!)
  const [observacao, setObservacao] = useState('')
  const [enviando, setEnviando] = useState(false)

  async function enviar(arquivo: File) {
    setEnviando(true)
    try {
      await enviarDocumentoDoCliente({ clienteId, tipo, arquivo, observacao, por: ator?.nome ?? '' })
      setObservacao('')
      notify(`${TIPOS_DE_DOCUMENTO[tipo]} anexada: ${arquivo.name}`)
    } catch (erro) {
      notify((erro instanceof Error && erro.message) || 'Não consegui enviar o documento.', 'error')
    } finally {
      setEnviando(false)
    }
  }

  return (
    <GradeDoFormulario>
      <CampoForm label="O que é">
        <Selecao value={tipo} onChange={({ target }) => setTipo(TIPOS.find(outro => outro === target.value) ?? tipo)}>
          {TIPOS.map(opcao => (
            <option key={opcao} value={opcao}>
              {TIPOS_DE_DOCUMENTO[opcao]}
            </option>
          ))}
        </Selecao>
      </CampoForm>
      <CampoForm label="Observação">
        <CampoTexto value={observacao} autoComplete="off" onChange={({ target }) => setObservacao(target.value)} />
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

function ListaDeDocumentos({ clienteId }: { clienteId: string }) {
  const notify = useToast()
  const { data, loading, error } = useCollection<DocumentoDoCliente>(
    'clientes_documentos',
    onde('clienteId', '==', clienteId),
  )
  const [aberto, setAberto] = useState<DocumentoDoCliente | null>(null)
  const documentos = data.toSorted(
    (a, b) => Number(a.arquivado) - Number(b.arquivado) || b.enviadoEm.localeCompare(a.enviadoEm),
  )

  async function arquivar({ id, arquivado }: DocumentoDoCliente) {
    try {
      await updateItem('clientes_documentos', id, { arquivado: !arquivado })
    } catch (erro) {
      notify(mensagemDeErro(erro, 'arquivar o documento'), 'error')
    }
  }

  if (error) return <ErroComTentar mensagem={mensagemDeErro(error, 'ler os documentos')} />
  if (loading && documentos.length === 0) return <Esqueleto />
  if (documentos.length === 0) return <NotaDoFormulario>Nenhum documento ainda.</NotaDoFormulario>
  return (
    <>
      <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200">
        {documentos.map(documento => {
          const Icone = documento.arquivado ? ArchiveRestore : Archive
          return (
            <li key={documento.id} className="flex items-center gap-3 py-1.5 pr-1.5 pl-3 text-sm">
              <FileText aria-hidden size={18} className="shrink-0 text-slate-400" />
              <div className={juntarClasses('min-w-0 flex-1', documento.arquivado && 'opacity-60')}>
                <button
                  type="button"
                  className="block max-w-full truncate text-left font-medium text-marca-700 hover:underline"
                  onClick={() => setAberto(documento)}
                >
                  {documento.nome}
                </button>
                <p className="text-xs break-words text-slate-600">
                  {[
                    nomeDoTipoDeDocumento(documento.tipo),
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
      <VisualizadorDeAnexo url={aberto?.arquivoUrl} titulo={aberto?.nome} onFechar={() => setAberto(null)} />
    </>
  )
}
