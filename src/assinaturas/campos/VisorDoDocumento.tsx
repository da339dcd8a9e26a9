/*
 * Opens a window that downloads a file, shows its pages and lets the person save it, with a
 * selector when there is more than one. The selected key picks the current file, and its path
 * drives the download in the hook. Each answer is stored with the path it belongs to, and only an
 * answer for the current path reaches the screen. The same bytes feed both the page view and the
 * save button, so saving does not download again.
 */
import { Download } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { entregarPdf } from '@/data/pdf/entrega'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { baixarArquivoDeAssinatura } from '../cliente'
import { PaginasDoPdf } from './PaginasDoPdf'

export interface ArquivoDoVisor {
  chave: string
  /** Onde está guardado. */
  caminho: string
  nome: string
  /** No botão que troca de arquivo. */
  rotulo: string
}

interface Props {
  arquivos: readonly ArquivoDoVisor[]
  aoFechar: () => void
  /** Quem vai assinar muitos de uma vez está a ler este antes. */
  revisaoDoLote?: boolean
  /** O arquivo chegou inteiro. */
  aoAbrir?: (arquivo: ArquivoDoVisor) => void
}

/**
 * One finished download, with either bytes or an error. Only the latest is kept, so going back to
 * an earlier file downloads it again.
 */
interface Resposta {
  caminho: string
  bytes?: ArrayBuffer
  erro?: string
}

function useArquivo(
  atual: ArquivoDoVisor | undefined,
  { revisaoDoLote = false, aoAbrir }: Pick<Props, 'revisaoDoLote' | 'aoAbrir'>,
) {
  const [resposta, setResposta] = useState<Resposta | null>(null)
  // Its value is not used for anything else: changing it makes the effect run again for the same
  // path.
  const [tentativa, setTentativa] = useState(0)
  // Sees the current file and callback without making them dependencies, so a parent that passes a
  // new function on each render does not restart the download.
  const chegou = useEffectEvent(() => atual && aoAbrir?.(atual))
  const caminho = atual?.caminho

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa baixa de novo.
  useEffect(() => {
    if (!caminho) return
    // The request itself is not cancelled on a switch; this flag makes its late result or error be
    // ignored.
    let valendo = true
    baixarArquivoDeAssinatura(caminho, { revisaoDoLote }).then(
      bytes => {
        if (!valendo) return
        setResposta({ caminho, bytes })
        chegou()
      },
      erro => valendo && setResposta({ caminho, erro: mensagemDeErro(erro, 'abrir o documento') }),
    )
    return () => {
      valendo = false
    }
  }, [caminho, revisaoDoLote, tentativa])

  // Right after a switch the state still holds the previous file's answer. Comparing paths hides
  // it in that very render, before the effect runs, and leaves both values undefined, which shows
  // as loading.
  const { bytes, erro } = resposta && resposta.caminho === caminho ? resposta : {}
  return {
    bytes,
    erro,
    tentar() {
      // Clears the error so the loading message returns while the new attempt runs.
      setResposta(null)
      setTentativa(tentativa + 1)
    },
  }
}

export function VisorDoDocumento({ arquivos, aoFechar, ...leitura }: Props) {
  const [chave, setChave] = useState<string>()
  // Falls back to the first file before any choice, or when the chosen key is no longer in the
  // list. An empty list leaves this undefined, and nothing is downloaded.
  const atual = arquivos.find(arquivo => arquivo.chave === chave) ?? arquivos[0]
  const { bytes, erro, tentar } = useArquivo(atual, leitura)
  const notificar = useToast()
  // An empty name also gets the default, used as window title and as the name for saving.
  const nome = atual?.nome || 'Documento'

  // A failed save becomes a notice, and the pages already shown stay in place.
  async function baixar(conteudo: ArrayBuffer) {
    try {
      await entregarPdf(conteudo, nome)
    } catch (falha) {
      notificar(mensagemDeErro(falha, 'baixar o documento'), 'error')
    }
  }

  return (
    <Janela
      open
      size="xl"
      title={nome}
      tituloEmUmaLinha
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="secundario" onClick={aoFechar}>
            Fechar
          </Botao>
          <Botao icone={<Download aria-hidden size={16} />} disabled={!bytes} onClick={() => bytes && baixar(bytes)}>
            Baixar
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        {arquivos.length > 1 && (
          <Segmentos
            rotulo="Arquivo"
            valor={atual?.chave ?? ''}
            opcoes={arquivos.map(arquivo => ({
              id: arquivo.chave,
              titulo: arquivo.nome,
              nome: <span className="max-w-48 truncate">{arquivo.rotulo}</span>,
            }))}
            aoMudar={setChave}
          />
        )}
        {erro ? (
          <ErroComTentar mensagem={erro} aoTentar={tentar} />
        ) : bytes ? (
          <div className="rounded-md bg-slate-100 p-2 sm:p-4">
            <PaginasDoPdf dados={bytes} nome={nome} larguraMaxima={760} />
          </div>
        ) : (
          <p role="status" className="animate-esperar py-12 text-center text-sm text-slate-600">
            Baixando o documento…
          </p>
        )}
      </div>
    </Janela>
  )
}
