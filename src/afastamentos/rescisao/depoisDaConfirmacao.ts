import type { Funcionario } from '@/cadastro/tipos'
import { MOTIVOS_DE_SAIDA_PROTEGIDOS } from '@/convencoes/regua/garantias'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { comSinal } from '@/data/texto/dinheiro'
import { folgaEmTexto } from '@/folha/previa/conferencias/jornada'
import { liquidoPorPagar, type MudouDepois, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { centavosDaVerba, type TermoDeRescisao, type VerbaDoTermo } from '@/folha/rescisao/termo'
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

type LeituraDeAgora = LeituraDoAcerto & { func: Funcionario; hoje: Dia }

/** O termo confirmado, feito de novo com os registros de agora e as mesmas escolhas. */
function termoDeAgora(rescisao: Rescisao, { func, hoje, ...leitura }: LeituraDeAgora, baseLegal: BaseParaCalculo) {
  const registros = comoSeFechado(leitura.registros, rescisao)
  const desligamento = rescisao.dtDeslig
  const acerto = apurarAcerto({ ...leitura, registros }, { func, desligamento, hoje }, baseLegal)
  if (faltaNaRemuneracao(acerto)) return null
  const { entrada } = entradaDoAcerto(acerto, escolhasDeEntao(rescisao, registros))
  return {
    registros,
    termo: calcularRescisao(entrada, baseLegal),
    folgas: acerto.linha.apuracao.folgasTrabalhadas,
  }
}

/** Quanto cada verba muda o líquido. */
function verbasQueMudaram({ termo: confirmado }: Rescisao, deAgora: TermoDeRescisao) {
  const noLiquido = ({ tipo, centavos }: VerbaDoTermo) => (tipo === 'desconto' ? -centavos : centavos)
  const todas = [
    ...deAgora.verbas.map(verba => ({ ...verba, muda: noLiquido(verba) })),
    ...confirmado.verbas.map(verba => ({ ...verba, muda: -noLiquido(verba) })),
  ]
  return [...agruparPor(todas, ({ id, rotulo }) => `${id} ${rotulo}`).values()]
    .map(dela => ({ id: dela[0]!.id, rotulo: dela[0]!.rotulo, centavos: somaDe(dela, ({ muda }) => muda) }))
    .filter(({ centavos }) => centavos)
}

/** O que fez mudar o líquido, para quem decide se refaz o termo: pode ser só um desconto que se tirou da ficha depois da saída. */
export function porQueMudou(rescisao: Rescisao, leitura: LeituraDeAgora, baseLegal: BaseParaCalculo): string {
  const termo = termoDeAgora(rescisao, leitura, baseLegal)?.termo
  if (!termo || termo.liquidoCentavos === rescisao.termo.liquidoCentavos) return ''
  const verbas = verbasQueMudaram(rescisao, termo).map(({ rotulo, centavos }) => `${rotulo} ${comSinal(centavos)}`)
  return `No líquido muda: ${verbas.join('; ')}.`
}

/** Com tudo o mais como ao confirmar, só uma tabela que saiu depois explica outro imposto. */
const impostoDeOutraTabela = ({ origem, termo }: Rescisao, baseLegal: BaseParaCalculo): boolean =>
  centavosDaVerba(calcularRescisao(origem.calculo, baseLegal), 'irrf') !== centavosDaVerba(termo, 'irrf')

/** Depois de pago, o imposto que outro pagamento do mês muda acerta-se nele; e o termo já se corrigiu no eSocial com a diferença. */
const jaSeAcertou = (rescisao: Rescisao, deAgora: TermoDeRescisao, baseLegal: BaseParaCalculo): boolean =>
  !liquidoPorPagar(rescisao) &&
  (rescisao.origemRetificada?.liquidoCentavos === deAgora.liquidoCentavos ||
    (verbasQueMudaram(rescisao, deAgora).every(({ id }) => id === 'irrf') &&
      !impostoDeOutraTabela(rescisao, baseLegal)))

/** As batidas de um telefone que esteve sem sinal chegam já depois de a pessoa sair. */
function folgasQueNaoSeConheciam({ folgas: vistas }: Rescisao, folgas: NonNullable<Rescisao['folgas']>): string[] {
  if (!vistas) return []
  return folgas.flatMap(({ data, minutos }) => {
    const vista = vistas.find(folga => folga.data === data)
    return vista && minutos <= vista.minutos ? [] : folgaEmTexto({ data, minutos: minutos - (vista?.minutos ?? 0) })
  })
}

/** Nulo se nada muda. */
export function oQueMudouDepois(
  rescisao: Rescisao,
  leitura: LeituraDeAgora,
  baseLegal: BaseParaCalculo,
): MudouDepois | null {
  const agora = termoDeAgora(rescisao, leitura, baseLegal)
  if (!agora) return null
  const { liquidoCentavos } = jaSeAcertou(rescisao, agora.termo, baseLegal) ? rescisao.termo : agora.termo
  const { origem, dtDeslig: desligamento } = rescisao
  const { motivo } = origem.calculo
  const vistas = rescisao.garantias
  const garantias =
    vistas && MOTIVOS_DE_SAIDA_PROTEGIDOS.includes(motivo)
      ? garantiasEmTexto(garantiasDeQuemSai(agora.registros, { func: leitura.func, desligamento, motivo })).filter(
          garantia => !vistas.includes(garantia),
        )
      : []
  const folgas = folgasQueNaoSeConheciam(rescisao, agora.folgas)
  return liquidoCentavos !== rescisao.termo.liquidoCentavos || garantias.length || folgas.length
    ? { liquidoCentavos, garantias, ...(folgas.length && { folgas }) }
    : null
}
