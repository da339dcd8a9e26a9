/*
 * Draws the two payment sections of the home screen: the month as a row of stages, and a single
 * next payment. OSeuMes receives the stages already worked out and shows them as a horizontal
 * track, or as a list of steps when the person prefers larger type. Both layouts take their dates
 * from the same function, so the wording doesn't change with the preference.
 */
import { Check } from 'lucide-react'
import { comInicialMaiuscula, juntarClasses } from '@/data/texto/basico'
import { Passos } from '../moldura/blocos/explicacoes'
import { CartaoDoPortal, SecaoDoPortal } from '../moldura/blocos/kit'
import { BlocoDaData } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaComMes, diaEmPalavras, mesCurto, nomeDoMes } from '../moldura/datasEmPalavras'
import type { EtapaDoMes, MesDoPagamento } from './mesDoPagamento'
import type { PagamentoNoPortal } from './proximoPagamento'

/**
 * Used only for a stage without a date.
 */
const SEM_DIA: Record<EtapaDoMes['estado'], string> = { agora: 'agora', feito: 'pronto', futuro: 'a definir' }
/**
 * Read out by screen readers only. The circle, its colour and the check mark are hidden from them,
 * so this prefix carries the state.
 */
const DITO: Record<EtapaDoMes['estado'], string> = { feito: 'Feito: ', agora: 'Agora: ', futuro: 'Depois: ' }

export function OSeuMes({ competencia, etapas }: MesDoPagamento) {
  const { hoje, prefs } = usePortal()
  // 'até ' marks a deadline still open: a stage with ePrazo gets it while 'agora' or 'futuro' and
  // loses it once 'feito', when the date stands alone.
  const quando = ({ data, ePrazo, estado }: EtapaDoMes) =>
    data ? `${ePrazo && estado !== 'feito' ? 'até ' : ''}${diaComMes(data, hoje)}` : SEM_DIA[estado]
  // In the track, each stage after the first draws the line back to the one before and takes its
  // colour from that earlier stage: with feito, agora, futuro, the first line is green and the
  // second grey. The columns have equal width, so a full-width line shifted by half reaches from
  // centre to centre, and the circle, placed later, covers its end. Stages are keyed by rotulo, so
  // two in one month can't share a label.
  return (
    <SecaoDoPortal titulo={`O seu mês de ${nomeDoMes(competencia, hoje)}`}>
      <CartaoDoPortal className="p-4">
        {prefs.letraMaior ? (
          <Passos
            rotulo="O seu mês"
            passos={etapas.map(etapa => ({ titulo: etapa.rotulo, quando: quando(etapa), estado: etapa.estado }))}
          />
        ) : (
          <ol aria-label="O seu mês" className="grid grid-flow-col auto-cols-fr">
            {etapas.map((etapa, i) => (
              <li
                key={etapa.rotulo}
                aria-current={etapa.estado === 'agora' ? 'step' : undefined}
                className="relative flex flex-col items-center gap-1 px-1 text-center text-sm"
              >
                {i > 0 && (
                  <span
                    aria-hidden
                    className={juntarClasses(
                      'absolute top-2.5 right-1/2 h-0.5 w-full',
                      etapas[i - 1]!.estado === 'feito' ? 'bg-emerald-600' : 'bg-slate-200',
                    )}
                  />
                )}
                <span
                  aria-hidden
                  className={juntarClasses(
                    'relative flex size-5 items-center justify-center rounded-full border-2',
                    etapa.estado === 'feito' && 'border-emerald-600 bg-emerald-600 text-white',
                    etapa.estado === 'agora' && 'border-marca-600 bg-white ring-4 ring-marca-100',
                    etapa.estado === 'futuro' && 'border-slate-300 bg-white',
                  )}
                >
                  {etapa.estado === 'feito' && <Check size={12} strokeWidth={3} />}
                </span>
                <span className={etapa.estado === 'futuro' ? 'text-slate-600' : 'font-medium text-slate-900'}>
                  <span className="sr-only">{DITO[etapa.estado]}</span>
                  {etapa.rotulo}
                </span>
                <span className="text-xs text-slate-600">{quando(etapa)}</span>
              </li>
            ))}
          </ol>
        )}
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}

export function ProximoPagamento({ data, oQue, origem }: PagamentoNoPortal) {
  const { hoje } = usePortal()
  // slice(8) takes the day from a date written as year, month and day, and Number drops its
  // leading zero: '2027-01-05' shows 5.
  return (
    <SecaoDoPortal titulo="Próximo pagamento">
      <CartaoDoPortal className="flex items-center gap-3 p-4">
        <BlocoDaData numero={Number(data.slice(8))} texto={mesCurto(data)} />
        <div className="min-w-0">
          <p className="font-semibold text-slate-900">{oQue}</p>
          <p className="text-sm text-slate-600">
            {comInicialMaiuscula(diaEmPalavras(data, hoje))} · {origem}
          </p>
        </div>
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}
