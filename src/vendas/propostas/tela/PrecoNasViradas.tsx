/*
 * Lists the monthly price from each date on which the legal working week shrinks during the
 * contract, and shows nothing when there is no change to tell.
 */
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { PrecosNasViradas } from '../../precos/viradasDaJornada'

/** O valor mensal conta com a última jornada do contrato: aqui se vê o que a redução custa. */
export function PrecoNasViradas({ viradas }: { viradas: PrecosNasViradas | null }) {
  if (!viradas?.atravessa) return null
  const { pontos, dataAConfirmar } = viradas
  // Equal prices at every point make the notice pointless. An empty list also stops here, since
  // every is true on it and pontos[0] is never read.
  if (pontos.every(({ mensalCentavos }) => mensalCentavos === pontos[0]!.mensalCentavos)) return null
  return (
    <Aviso>
      A jornada da lei diminui durante o contrato, e o valor mensal já conta com a última:
      <ul className="mt-1 list-disc pl-5">
        {pontos.map(({ de, horasSemanais, mensalCentavos }) => (
          <li key={de}>
            Desde {diaBr(de)}, {horasSemanais} horas por semana: {formatarCentavos(mensalCentavos)}
          </li>
        ))}
      </ul>
      {dataAConfirmar && 'As datas ainda podem mudar.'}
    </Aviso>
  )
}
