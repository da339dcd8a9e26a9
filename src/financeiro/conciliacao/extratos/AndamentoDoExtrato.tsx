/*
 * Shows how far one statement has got in reconciliation, choosing the layout by where that
 * progress was read from. Conteudo switches on andamento.fonte and hands the 'fila' case to
 * NaFila, which offers the way into the saved session; the other cases cover a check against the
 * file, a load under way, a failure and a statement with no queue. Control goes back to the parent
 * through two callbacks, aoEntrar with a session id and aoAbrir for the stored file.
 */
import { LoaderCircle } from 'lucide-react'
import { useAgora } from '@/data/calendario/useAgora'
import { Botao } from '@/data/ui/pagina/Botao'
import { haQuantoTempo } from '@/ponto/aparelhos/tempo'
import { type AndamentoDaFila, ESTADOS_DA_CONCILIACAO, type FonteDoAndamento } from './andamento'
import { BarraDeProgresso } from './BarraDeProgresso'

const MIUDO = 'text-xs text-slate-600'

/**
 * The type parameter lets NaFila ask for the queue variant alone, while the other components
 * accept the whole FonteDoAndamento union.
 */
interface Props<F = FonteDoAndamento> {
  andamento: F
  conta?: string
  aoEntrar: (sessaoId: string) => void
  /** Relê o extrato guardado. Falta a quem só pode olhar. */
  aoAbrir?: () => void
}

/**
 * Kept as its own component so that useAgora runs just for the queue case; calling the hook inside
 * a branch of the switch would break the rules of hooks.
 */
function NaFila({ andamento, conta, aoEntrar, aoAbrir }: Props<AndamentoDaFila>) {
  const agora = useAgora()
  const { progresso, estado, arquivos } = andamento
  // With 3 pending it reads "Continuar conciliação (faltam 3)", with 0 "Abrir a conciliação". It
  // is used while estado is 'aberta'; other states get "Ver a conciliação".
  const continuar = progresso.pendentes
    ? `Continuar conciliação (faltam ${progresso.pendentes})`
    : 'Abrir a conciliação'
  return (
    <>
      <BarraDeProgresso progresso={progresso} conta={conta} />
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <Botao variante="escritorio" onClick={() => aoEntrar(andamento.sessaoId)}>
          {estado === 'aberta' ? continuar : 'Ver a conciliação'}
        </Botao>
        {andamento.podeRetomar && aoAbrir && (
          <Botao variante="escritorio" onClick={aoAbrir}>
            Continuar o que falta
          </Botao>
        )}
        <span className={MIUDO}>
          {ESTADOS_DA_CONCILIACAO[estado]}
          {arquivos > 1 && ` · fila da conta, ${arquivos} arquivos`} · {haQuantoTempo(andamento.atualizadoEm, agora)}
        </span>
      </div>
    </>
  )
}

function Conteudo({ andamento, ...resto }: Props) {
  const { conta, aoAbrir } = resto
  switch (andamento.fonte) {
    case 'fila':
      return <NaFila andamento={andamento} {...resto} />
    case 'arquivo':
      return (
        <>
          <BarraDeProgresso progresso={andamento.progresso} conta={conta} />
          <p className={MIUDO}>
            conferido agora com o que está baixado ·{' '}
            <button type="button" onClick={aoAbrir} className="font-medium text-marca-700 underline">
              conferir de novo
            </button>
          </p>
        </>
      )
    case 'abrindo':
      return (
        <p role="status" className={`flex items-center gap-1.5 ${MIUDO}`}>
          <LoaderCircle aria-hidden size={14} className="shrink-0 animate-spin" />
          Lendo o extrato guardado e abrindo o que falta…
        </p>
      )
    case 'falhou':
      return (
        <>
          <p role="alert" className="text-xs text-red-700">
            Não consegui abrir: {andamento.motivo}
          </p>
          <Botao variante="escritorio" className="self-start" onClick={aoAbrir}>
            Tentar de novo
          </Botao>
        </>
      )
    // Without aoAbrir the button stays visible but disabled, so a viewer still sees the state.
    // When juntaNa is set, the note below says the rows will join the account's open
    // reconciliation.
    case 'sem-fila':
      return (
        <>
          <Botao
            variante="escritorio"
            className="self-start"
            title="Abre a conciliação deste extrato: o que já está baixado entra como conciliado e o resto fica para conciliar"
            disabled={!aoAbrir}
            onClick={aoAbrir}
          >
            Ver o que falta e continuar
          </Botao>
          <p className={MIUDO}>
            {andamento.juntaNa
              ? 'entra na conciliação aberta desta conta, sem repetir linha'
              : 'importado antes da conciliação salva — abre com o que já está baixado'}
          </p>
        </>
      )
    // Renders nothing, though the wrapper div in AndamentoDoExtrato is still there.
    case 'por-saber':
      return null
  }
}

export const AndamentoDoExtrato = (props: Props) => (
  <div className="flex min-w-0 flex-col gap-2 text-left font-normal whitespace-normal">
    <Conteudo {...props} />
  </div>
)
