/*
 * Shows a note when a change of rule alters the tax withheld from a gross amount, and renders
 * nothing otherwise. mudancaDaRetencao makes the comparison; the component then picks between two
 * texts, one for a measurement closed with a frozen total and one for an amount still open.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { DatasDaNota } from '../retencoes/calcularRetencoes'
import { mudancaDaRetencao, tituloDaMudancaDaRetencao } from '../retencoes/mudancaDaRetencao'
import type { RegraDeRetencao } from '../retencoes/tipos'

interface Props {
  brutoCentavos: number
  cfg: RegraDeRetencao | null | undefined
  datas?: DatasDaNota
  /** O total retido com que a medição foi fechada. */
  congeladoCentavos?: number | null
}

export function AvisoDaRegraDeRetencao({ brutoCentavos, cfg, datas, congeladoCentavos }: Props) {
  const base = useFonteDaBase()
  // Without a rule, or with a gross amount of zero or less, there is nothing to compare and the
  // calculation is skipped.
  const mudanca = cfg && brutoCentavos > 0 ? mudancaDaRetencao(brutoCentavos, cfg, datas, base) : null
  // A measurement frozen at the very total that applies now has nothing to warn about: 1100 cents
  // frozen against 1100 now shows no note.
  if (!mudanca || congeladoCentavos === mudanca.agoraCentavos) return null
  const { titulo, antes } = tituloDaMudancaDaRetencao(mudanca.motivos)
  const agora = formatarCentavos(mudanca.agoraCentavos)
  // The sign is said in words, so the amount itself goes without it. A difference of 500 cents
  // reads as that much MAIS withheld and less coming in; -500 shows the same amount with MENOS.
  const diferenca = formatarCentavos(Math.abs(mudanca.diferencaCentavos))
  const efeito = mudanca.diferencaCentavos > 0 ? 'MAIS — entra menos' : 'MENOS — entra mais'
  return (
    <div role="note">
      <Aviso gravidade="info">
        <p className="font-medium text-slate-900">{titulo}</p>
        <p>
          {Number.isFinite(congeladoCentavos)
            ? `Esta medição foi fechada com a regra de antes: a fatura dela sai com o que foi congelado (${formatarCentavos(congeladoCentavos!)} retido). Fechada de novo, sairia ${agora}.`
            : `${antes} ${formatarCentavos(mudanca.antesCentavos)}; pela regra que vale são ${agora} (retém ${diferenca} a ${efeito} no caixa). Faturas já emitidas não mudam.`}
        </p>
        <ul className="mt-1 list-disc pl-4 text-xs">
          {mudanca.motivos.map(({ texto, norma }) => (
            <li key={texto}>
              {texto} ({norma})
            </li>
          ))}
        </ul>
      </Aviso>
    </div>
  )
}
