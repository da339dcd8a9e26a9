/*
 * Shows the day's totals over the executions it is given, all computed by numerosDoDia. tudoFeito
 * governs both the green card and the closing sentence, so the two cannot disagree.
 */
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { numerosDoDia } from './rotasDoDia'
import { duracaoEmTexto, type ExecucaoVisita } from './visitaEstado'

/**
 * Keeps one decimal even for whole numbers: 7 gives "7,0" and 12.34 gives "12,3".
 */
const comUmaCasa = (km: number): string =>
  km.toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })

/**
 * agora comes from outside: the minutes move on only when the parent renders with a new time.
 */
export function SeuDia({ execucoes, agora }: { execucoes: readonly ExecucaoVisita[]; agora: number }) {
  const { postos, completos, fotos, fotosFeitas, km, minutos, tudoFeito } = numerosDoDia(execucoes, agora)
  // Pairs of value and label; the label is also the React key, so no two may be equal. With 3 of 5
  // posts complete, the first reads "3/5" and the sentence at the end counts 2.
  const numeros = [
    [`${completos}/${postos}`, 'postos completos'],
    [`${fotosFeitas}/${fotos}`, 'fotos pedidas'],
    [comUmaCasa(km), 'km rodados'],
    [duracaoEmTexto(minutos), 'em rota'],
  ]
  return (
    <section
      aria-label="Seu dia em números"
      className={juntarClasses('cartao', tudoFeito ? 'border-emerald-300 bg-emerald-50' : 'bg-slate-50')}
    >
      <h3 className="text-sm font-semibold text-slate-900">Seu dia em números</h3>
      <dl className="my-3 grid grid-cols-2 gap-3 sm:grid-cols-4">
        {numeros.map(([numero, rotulo]) => (
          <div key={rotulo} className="flex flex-col-reverse">
            <dt className="text-xs text-slate-600">{rotulo}</dt>
            <dd className="text-xl font-semibold text-slate-900 tabular-nums">{numero}</dd>
          </div>
        ))}
      </dl>
      <p className="text-sm text-slate-700">
        {tudoFeito
          ? '🏆 Dia 100% — nada ficou para trás'
          : `${pluralizar(postos - completos, 'posto', 'postos')} sem completar hoje`}
      </p>
    </section>
  )
}
