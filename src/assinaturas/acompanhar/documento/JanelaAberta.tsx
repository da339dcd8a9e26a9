/*
 * Picks the window to show over a document from the qual of the janela value, and ties its confirm
 * button to a server action. Confirming goes through concluir, which runs the action by way of
 * acoes.agir and closes the window only on success; swapping a person uses acoes.trocar under the
 * same closing rule. Busy state and error come from acoes and are handed alike to whichever window
 * is open, so a failed action leaves it open with the error passed in. Organizing and deleting
 * need extra data and have their own components to read it.
 */
import { useCollection } from '@/data/leituras/ganchos'
import { useConfigAssinaturas } from '../../ajustes/useConfigAssinaturas'
import { clienteDeAssinaturas } from '../../cliente'
import { guardasQueCaemJuntas } from '../../envelope/guarda'
import { nomeDe, situacaoAtual, tituloDo } from '../../envelope/situacao'
import { arvoreComPastasCriadas, caminhosDaArvore } from '../../organizar/pastas'
import type { Envelope, GuardaDaPessoa, Signatario } from '../../tipos'
import { useDocumentos } from '../../useDocumentos'
import { JanelaDaGuardaJudicial } from '../janelas/JanelaDaGuardaJudicial'
import { JanelaDeArquivamento } from '../janelas/JanelaDeArquivamento'
import { JanelaDeCancelamento } from '../janelas/JanelaDeCancelamento'
import { JanelaDeExclusao } from '../janelas/JanelaDeExclusao'
import { JanelaDePastaEEtiquetas } from '../janelas/JanelaDePastaEEtiquetas'
import { JanelaDeTroca } from '../janelas/JanelaDeTroca'
import type { PropsDaJanela } from '../janelas/JanelaDoDocumento'
import { JanelaDoObservador } from '../janelas/JanelaDoObservador'
import type { AcoesNaTela } from './useAcoesDoDocumento'

/** A janela aberta sobre o documento. */
export type QualJanela =
  | { qual: 'cancelar' | 'arquivar' | 'observador' | 'organizar' | 'excluir' }
  | { qual: 'trocar'; pessoa: Signatario }
  /** Sem pessoa, só este documento. */
  | { qual: 'guardar'; ligar: boolean; pessoa?: Signatario; desligam?: readonly GuardaDaPessoa[] }

interface Props {
  janela: QualJanela
  envelope: Envelope
  acoes: AcoesNaTela
  agora: string
  aoFechar: () => void
}

/**
 * The index of what the two loading components take: the shared window props plus the envelope and
 * concluir. The rest spread in each component passes on only the shared ones.
 */
type PropsDeCada = PropsDaJanela & {
  envelope: Envelope
  /** Faz e, se der certo, fecha. */
  concluir: (oQueSeFaz: string, fazer: () => Promise<string>) => void
}

/**
 * Being a component of its own lets these hooks run only while this window is open. They could not
 * sit inside JanelaAberta's branches, because React needs hooks to run in the same order on each
 * render.
 */
function ParaOrganizar({ envelope, concluir, ...janela }: PropsDeCada) {
  const documentos = useDocumentos()
  const criadas = useCollection('assinaturas_pastas')
  const etiquetas = useCollection('assinaturas_etiquetas')
  // Waits for all three readings, so the window does not start with a folder tree or label list
  // that is still incomplete.
  if (documentos.carregando || criadas.carregando || etiquetas.carregando) return null
  return (
    <JanelaDePastaEEtiquetas
      {...janela}
      pastaAtual={envelope.pasta ?? ''}
      etiquetasAtuais={envelope.etiquetas ?? []}
      etiquetas={etiquetas.data}
      caminhos={caminhosDaArvore(arvoreComPastasCriadas(documentos.data, criadas.data))}
      aoConfirmar={(pasta, ids) =>
        concluir('mudar a pasta e as etiquetas', async () => {
          // Sends the folder and the full set of chosen label ids together in a single action.
          await clienteDeAssinaturas.agir(envelope.id, 'organizar', { pasta, etiquetas: ids })
          return 'Pasta e etiquetas salvas.'
        })
      }
    />
  )
}

/**
 * Separate for the same reason as ParaOrganizar: the settings are read only when deletion is
 * opened. Nothing is drawn until they arrive, since the window needs the retention periods from
 * them.
 */
function ParaExcluir({ envelope, concluir, ...janela }: PropsDeCada) {
  const { config, carregando } = useConfigAssinaturas()
  if (carregando) return null
  return (
    <JanelaDeExclusao
      {...janela}
      envelope={envelope}
      prazos={config.prazosDeGuarda}
      aoConfirmar={pedido =>
        concluir('excluir o documento', async () => {
          // The window's pedido goes to the server unchanged; the success text says trash because
          // this step does not yet erase the document.
          await clienteDeAssinaturas.agir(envelope.id, 'excluir', pedido)
          return 'Documento na lixeira.'
        })
      }
    />
  )
}

export function JanelaAberta({ janela, envelope, acoes, agora, aoFechar }: Props) {
  const { id } = envelope
  // The fazer callback does the work and resolves to the success message, while oQueSeFaz names
  // the attempt for acoes.agir.
  const concluir = async (oQueSeFaz: string, fazer: () => Promise<string>) => {
    // The window's own qual serves as the key of the action in progress. A falsy result keeps the
    // window open, so what was typed there is not thrown away by closing.
    if (await acoes.agir(janela.qual, oQueSeFaz, fazer)) aoFechar()
  }
  // acoes.ocupado is a text naming the running action, empty when idle. The windows need only a
  // yes or no, so any running action marks them busy, not just their own.
  const comum = { ocupado: !!acoes.ocupado, erro: acoes.erro, aoFechar }
  // Taken off the client object, so the calls below run without it as their this.
  const { agir } = clienteDeAssinaturas

  if (janela.qual === 'organizar') return <ParaOrganizar {...comum} envelope={envelope} concluir={concluir} />
  if (janela.qual === 'excluir') return <ParaExcluir {...comum} envelope={envelope} concluir={concluir} />
  if (janela.qual === 'cancelar')
    return (
      <JanelaDeCancelamento
        {...comum}
        aoConfirmar={motivo =>
          concluir('cancelar o documento', async () => {
            await agir(id, 'cancelar', { motivo })
            return 'Documento cancelado.'
          })
        }
      />
    )
  if (janela.qual === 'arquivar')
    return (
      <JanelaDeArquivamento
        {...comum}
        emCurso={situacaoAtual(envelope, agora) === 'em_curso' ? 1 : 0}
        aoConfirmar={motivo =>
          concluir('arquivar o documento', async () => {
            // The window above gets emCurso as a count: 1 if this envelope is still in progress at
            // the time in agora, otherwise 0.
            await agir(id, 'arquivar', { motivo })
            return 'Documento arquivado.'
          })
        }
      />
    )
  if (janela.qual === 'trocar') {
    const { pessoa } = janela
    return (
      <JanelaDeTroca
        {...comum}
        pessoa={pessoa}
        aoConfirmar={async nova => {
          // Does not go through concluir, because trocar takes the old and the new person directly
          // and builds no message here. The window still closes only on a truthy result.
          if (await acoes.trocar(pessoa, nova)) aoFechar()
        }}
      />
    )
  }
  if (janela.qual === 'guardar') {
    // desligam matters only when turning a hold off, where it feeds the notice about holds that
    // fall together. Left out, it counts as an empty list.
    const { ligar, pessoa, desligam = [] } = janela
    return (
      <JanelaDaGuardaJudicial
        {...comum}
        ligar={ligar}
        aviso={ligar ? '' : guardasQueCaemJuntas(desligam)}
        alvo={pessoa ? `documentos de ${nomeDe(pessoa)}` : `"${tituloDo(envelope)}"`}
        aoConfirmar={motivo =>
          concluir(ligar ? 'ligar a guarda' : 'desligar a guarda', async () => {
            // signatarioId is added only when a person was given. Without it the key is absent
            // from the request, and the hold concerns this document alone.
            await agir(id, 'guardaJudicial', { ligar, motivo, ...(pessoa && { signatarioId: pessoa.id }) })
            return ligar ? 'Guarda ligada.' : 'Guarda desligada.'
          })
        }
      />
    )
  }
  // Only "observador" is left at this point. A new value in QualJanela needs its own branch above,
  // or it would end up here.
  return (
    <JanelaDoObservador
      {...comum}
      aoConfirmar={(nome, email) =>
        concluir('incluir o observador', async () => {
          await agir(id, 'incluirObservador', { nome, email })
          return `${nome} vai receber a cópia.`
        })
      }
    />
  )
}
