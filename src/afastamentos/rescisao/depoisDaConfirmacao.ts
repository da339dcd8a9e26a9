import { MOTIVOS_DE_SAIDA_PROTEGIDOS } from '@/convencoes/regua/garantias'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { diaBr } from '@/data/calendario/textos'
import { type Acerto, entradaDoAcerto, escolhasDaEntrada, faltaNaRemuneracao } from './apurarAcerto'
import { calcularRescisao } from './calcularRescisao'
import { type GarantiasDeQuemSai, garantiasDeQuemSai } from './garantiasDeQuemSai'
import type { RegistrosDoAcerto } from './registrosDoAcerto'
import type { MudouDepois, Rescisao } from './rescisaoConfirmada'

export const garantiasEmTexto = ({ legal, daConvencao }: GarantiasDeQuemSai): string[] => [
  ...legal.estabilidades.map(({ rotulo, ateISO }) => `${rotulo}, até ${diaBr(ateISO)}`),
  ...(daConvencao.motivos ? [daConvencao.motivos] : []),
]

/** O vale que o DP informou fica; o adiantamento que fechou depois de confirmar ainda ninguém o descontou. */
function escolhasDeEntao({ origem }: Rescisao, { adiantamentos }: RegistrosDoAcerto) {
  const fechouDepois = adiantamentos.some(({ reabertoEm, fechadoEm }) => !reabertoEm && fechadoEm > origem.congeladoEm)
  return { ...(!fechouDepois && { vale: '0' }), ...escolhasDaEntrada(origem.calculo) }
}

/** O termo confirmado, feito de novo com os registros de agora e as mesmas escolhas. Nulo se nada muda. */
export function oQueMudouDepois(
  rescisao: Rescisao,
  acerto: Acerto,
  registros: RegistrosDoAcerto,
  baseLegal: BaseParaCalculo,
): MudouDepois | null {
  if (faltaNaRemuneracao(acerto)) return null
  const { func, desligamento } = acerto
  const { motivo } = rescisao.origem.calculo
  const { entrada } = entradaDoAcerto(acerto, escolhasDeEntao(rescisao, registros))
  const { liquidoCentavos } = calcularRescisao(entrada, baseLegal)
  const vistas = rescisao.garantias
  const garantias =
    vistas && MOTIVOS_DE_SAIDA_PROTEGIDOS.includes(motivo)
      ? garantiasEmTexto(garantiasDeQuemSai(registros, { func, desligamento, motivo })).filter(
          garantia => !vistas.includes(garantia),
        )
      : []
  return liquidoCentavos !== rescisao.termo.liquidoCentavos || garantias.length ? { liquidoCentavos, garantias } : null
}
