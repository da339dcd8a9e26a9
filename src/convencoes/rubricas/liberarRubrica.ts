/*
 * Validates and builds the releases that let a company's rubrics be used in entries, and keeps
 * them in a list. A PedidoDeLiberacao goes through errosDaLiberacao, and montarRubricaLancavel
 * builds the configuration when no error comes out; camposDoModo serves both, first for its
 * refusal and then for its fields. The list functions share ehDa as the identity test, and adding
 * or removing returns a new array.
 */
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { ehInteiroPositivo } from '@/folha/lancamentos/naturezas'
import type { RubricaDaEmpresa } from './rubricaDaEmpresa'
import {
  classeDeLancamento,
  ehPercentualDoSalario,
  mesmaRubrica,
  type RubricaLancavel,
  UNIDADES_DA_RUBRICA,
} from './rubricasLancaveis'

type Liberadas = readonly RubricaLancavel[] | undefined
type Rubrica = Pick<RubricaDaEmpresa, 'empresaId' | 'dados'>

/**
 * Company and rubric must both match: the same code in another company is a different release.
 */
const ehDa =
  ({ empresaId, dados }: Rubrica) =>
  (liberada: RubricaLancavel) =>
    liberada.empresaId === empresaId && mesmaRubrica(liberada, dados)

export const liberacaoDaRubrica = (liberadas: Liberadas, linha: Rubrica): RubricaLancavel | undefined =>
  liberadas?.find(ehDa(linha))

export const semALiberacao = (liberadas: Liberadas, linha: Rubrica): RubricaLancavel[] =>
  (liberadas ?? []).filter(liberada => !ehDa(linha)(liberada))

export function comALiberacao(liberadas: Liberadas = [], nova: RubricaLancavel): RubricaLancavel[] {
  const lugar = liberadas.findIndex(ehDa({ empresaId: nova.empresaId, dados: nova }))
  // The with method copies the array and accepts negative indexes, so without the test -1 would
  // overwrite the last release.
  return lugar < 0 ? [...liberadas, nova] : liberadas.with(lugar, nova)
}

export interface PedidoDeLiberacao {
  linha: Rubrica | null | undefined
  modo?: string
  adicionalPct?: number | null
  percentualPadrao?: number | null
  valorUnitarioCentavos?: number | null
  valorPadraoCentavos?: number | null
  unidade?: string | null
  /** Em texto, um por linha. */
  motivosPadrao?: readonly string[] | string
  recorrentePorPadrao?: boolean
  quem: string | null | undefined
  agora: string
}

/** Os campos do modo, ou a recusa. */
function camposDoModo(pedido: PedidoDeLiberacao): Partial<RubricaLancavel> | string {
  const { modo, percentualPadrao, valorUnitarioCentavos } = pedido
  switch (modo) {
    case 'horas': {
      // A missing additional counts as 0. NaN fails both comparisons and is refused, like 401.
      const adicionalPct = pedido.adicionalPct ?? 0
      return adicionalPct >= 0 && adicionalPct <= 400
        ? { modo, adicionalPct }
        : 'O adicional da hora vai de 0 a 400% (ex.: 50 para hora a 50%).'
    }
    case 'dias':
      // 0 or blank means no fixed price for the day, so valorUnitarioCentavos is left out; other
      // values must pass ehInteiroPositivo.
      if ((valorUnitarioCentavos ?? 0) === 0) return { modo, unidade: 'dias' }
      return ehInteiroPositivo(valorUnitarioCentavos)
        ? { modo, unidade: 'dias', valorUnitarioCentavos }
        : 'O valor fixo do dia tem de ser maior que zero (ou deixe o dia valer 1/30 do salário).'
    // Only presence is tested here; a negative value is truthy and is left to the
    // valorPadraoCentavos entry of errosDaLiberacao.
    case 'fixo':
      return pedido.valorPadraoCentavos
        ? { modo, recorrentePorPadrao: true }
        : 'Diga o valor fixo de todo mês (maior que zero).'
    case 'quantidade': {
      const unidade = pedido.unidade as keyof typeof UNIDADES_DA_RUBRICA
      if (!Object.hasOwn(UNIDADES_DA_RUBRICA, unidade)) return 'Escolha a unidade (horas, dias ou unidades).'
      return ehInteiroPositivo(valorUnitarioCentavos)
        ? { modo, unidade, valorUnitarioCentavos }
        : `Diga o valor de cada ${UNIDADES_DA_RUBRICA[unidade]} (maior que zero).`
    }
    case 'percentual':
      // The default percentage is optional: null and undefined both release the mode without one.
      if (percentualPadrao == null) return { modo }
      return ehPercentualDoSalario(percentualPadrao)
        ? { modo, percentualPadrao }
        : 'O percentual tem de ser maior que zero e até 100 (com até 2 casas).'
    // An absent or unknown modo is not an error and becomes informado.
    default:
      return { modo: 'informado' }
  }
}

const motivosDe = ({ motivosPadrao = [] }: PedidoDeLiberacao): string[] =>
  (typeof motivosPadrao === 'string' ? motivosPadrao.split('\n') : motivosPadrao)
    .map(motivo => motivo.trim())
    .filter(Boolean)

function recusaDaLinha({ linha }: PedidoDeLiberacao): string | false {
  if (!linha) return 'Escolha a rubrica.'
  const classe = classeDeLancamento(linha.dados)
  return !classe.lancavel && `${classe.motivo} ${classe.comoResolver}`
}

export function errosDaLiberacao(pedido: PedidoDeLiberacao) {
  const { valorPadraoCentavos } = pedido
  // Runs on trimmed reasons with blanks gone, so an empty line is no error but "ok", with 2
  // letters, is.
  const curto = motivosDe(pedido).find(({ length }) => length < 5)
  const doModo = camposDoModo(pedido)
  return {
    linha: recusaDaLinha(pedido),
    valorPadraoCentavos:
      valorPadraoCentavos != null &&
      !ehInteiroPositivo(valorPadraoCentavos) &&
      'O valor padrão tem de ser maior que zero (ou fique em branco).',
    motivosPadrao:
      !!curto && `Motivo curto demais: "${curto}" — escreva pelo menos 5 letras, para dizer de verdade por quê.`,
    quem: !pedido.quem?.trim() && 'Sem login: entre de novo.',
    modo: typeof doModo === 'string' && doModo,
  }
}

export function montarRubricaLancavel(
  pedido: PedidoDeLiberacao,
): { cfg: RubricaLancavel; erro: null } | { cfg: null; erro: string } {
  const erro = primeiroErro(errosDaLiberacao(pedido))
  if (erro) return { cfg: null, erro }
  const { valorPadraoCentavos, agora } = pedido
  // The non-null marks here and on quem rely on errosDaLiberacao giving a message when either is
  // missing.
  const linha = pedido.linha!
  const { codRubr, ideTabRubr, dscRubr = '' } = linha.dados
  // The mode's fields are spread after recorrentePorPadrao so that fixo can force it to true. Long
  // input is cut without a message: at most 12 reasons of 200 characters each are kept.
  const cfg = {
    empresaId: linha.empresaId,
    codRubr,
    ideTabRubr,
    nome: dscRubr.slice(0, 100),
    ...(valorPadraoCentavos && { valorPadraoCentavos }),
    motivosPadrao: motivosDe(pedido)
      .slice(0, 12)
      .map(motivo => motivo.slice(0, 200)),
    recorrentePorPadrao: pedido.recorrentePorPadrao === true,
    ...(camposDoModo(pedido) as Partial<RubricaLancavel>),
    ligadaEm: agora,
    ligadaPor: pedido.quem!.slice(0, 120),
  }
  return { cfg, erro: null }
}
