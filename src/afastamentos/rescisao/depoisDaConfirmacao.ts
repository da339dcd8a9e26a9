import type { Funcionario } from '@/cadastro/tipos'
import { MOTIVOS_DE_SAIDA_PROTEGIDOS } from '@/convencoes/regua/garantias'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import {
  apurarAcerto,
  entradaDoAcerto,
  escolhasDaEntrada,
  faltaNaRemuneracao,
  type LeituraDoAcerto,
} from './apurarAcerto'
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

/** O que se reabriu depois de confirmar ainda se fecha de novo com a pessoa: até lá, está pago como o termo o contou. */
function comoSeFechado(registros: RegistrosDoAcerto, { origem }: Rescisao): RegistrosDoAcerto {
  const reabriuDepois = (em: string | null | undefined) => !!em && em > origem.congeladoEm
  return {
    ...registros,
    fechadas: registros.fechadas.map(folha =>
      reabriuDepois(folha.reabertaEm) ? { ...folha, reabertaEm: null } : folha,
    ),
    adiantamentos: registros.adiantamentos.map(adiantamento =>
      reabriuDepois(adiantamento.reabertoEm) ? { ...adiantamento, reabertoEm: null } : adiantamento,
    ),
    todosOsDecimos: registros.todosOsDecimos.map(decimo =>
      reabriuDepois(decimo.reabertaEm) ? { ...decimo, situacao: 'fechada' } : decimo,
    ),
  }
}

/** O termo confirmado, feito de novo com os registros de agora e as mesmas escolhas. Nulo se nada muda. */
export function oQueMudouDepois(
  rescisao: Rescisao,
  { func, hoje, ...leitura }: LeituraDoAcerto & { func: Funcionario; hoje: Dia },
  baseLegal: BaseParaCalculo,
): MudouDepois | null {
  const registros = comoSeFechado(leitura.registros, rescisao)
  const desligamento = rescisao.dtDeslig
  const acerto = apurarAcerto({ ...leitura, registros }, { func, desligamento, hoje }, baseLegal)
  if (faltaNaRemuneracao(acerto)) return null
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
