/*
 * Draws a car's expected and actual fuel use as two labelled bars. The situacao field first
 * decides whether there is anything to compare: without a measured cycle or a manufacturer's
 * figure, a sentence takes the place of the bars.
 */
import { juntarClasses } from '@/data/texto/basico'
import { type ConsumoContraOPrevisto, emKmPorLitro } from '../abastecer/consumo'
import { emLitros } from './textos'

/**
 * The foraDoPrevisto flag wins over the sign of the difference, so a flagged car is red even if it
 * used less than expected. Otherwise, using more is amber, while an equal, lower or unknown
 * difference is green.
 */
const corDoGasto = ({ foraDoPrevisto, diferencaLitros }: ConsumoContraOPrevisto): string => {
  if (foraDoPrevisto) return 'bg-red-500'
  return (diferencaLitros ?? 0) > 0 ? 'bg-amber-500' : 'bg-emerald-500'
}

const FRASE = 'block max-w-56 text-xs whitespace-normal text-slate-600'

/** O que o carro devia ter gasto e o que gastou, na mesma escala. */
export function BarrasDoConsumo({ consumo }: { consumo: ConsumoContraOPrevisto }) {
  const { situacao, kmlReal, litrosReais, litrosPrevistos } = consumo
  if (situacao === 'sem-ciclo')
    return <span className={FRASE}>Ainda sem medição: falta mais um abastecimento com tanque cheio.</span>
  if (situacao === 'sem-previsto')
    return (
      <span className={FRASE}>
        Falta o consumo do fabricante (km por litro) no cadastro do carro. Fez {emKmPorLitro(kmlReal ?? 0)}.
      </span>
    )
  const esperado = litrosPrevistos ?? 0
  // Both bars take the larger value as 100%: 32 expected and 40 used give widths of 80% and 100%.
  // The floor of 1 avoids dividing zero by zero when both are zero.
  const escala = Math.max(litrosReais, esperado, 1)
  const barras = [
    ['Esperado', esperado, 'bg-slate-400'],
    ['Gastou', litrosReais, corDoGasto(consumo)],
  ] as const
  return (
    <div className="grid w-56 max-w-full grid-cols-[auto_minmax(3rem,1fr)_auto] items-center gap-x-2 gap-y-0.5 text-xs tabular-nums">
      {barras.map(([rotulo, litros, cor]) => (
        <div key={rotulo} className="contents">
          <span className="text-slate-600">{rotulo}</span>
          <span className="h-2 rounded-full bg-slate-100">
            <span
              className={juntarClasses('block h-full rounded-full', cor)}
              style={{ width: `${(litros / escala) * 100}%` }}
            />
          </span>
          <span className="text-right text-slate-900">{emLitros(litros)}</span>
        </div>
      ))}
    </div>
  )
}
