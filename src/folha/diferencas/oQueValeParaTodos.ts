import { iguais } from '@nuvem/comum/consulta'
import { perfisNaCompetencia } from '@/beneficios/perfis/perfis'
import { emVigorNoDia } from '@/beneficios/politica/escolha'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { type Instrumento, type Sindicato, versaoVigente } from '@/convencoes/instrumentos'
import { excecaoNaData } from '@/convencoes/regua/excecoes'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type BaseParaCalculo, linhaConfirmada } from '@/data/base/linhas'
import { tabelaDoMes } from '@/data/base/tabelaDoMes'
import { fechouNumDia } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, mesAnterior, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { LEMBRADOS_DO_POSTO } from '@/escalas/postos/lembrados'
import { riscoDoPostoNaCompetencia } from '@/escalas/postos/riscoDoPosto'
import type { Posto, RiscoDoPosto } from '@/escalas/tipos'
import { MESES_PAGOS_A_REVER } from './recados'

const DOS_PARAMETROS = [
  'risco',
  'noturno',
  'horaExtra',
  'salarioFamilia',
  'cargos',
  'cargosTirados',
  'categoriaDosCargos',
  'enquadramentoDeCargos',
  'perfis',
  'politicasBeneficio',
  'tarifasVT',
  'integracoesVT',
  'vtDescontoPct',
  'tetoVtProporcionalPorEmpresa',
  'patPorEmpresa',
  'feriadosExtras',
  'feriadosLocais',
  'localPadrao',
] as const satisfies (keyof ParametrosDoDp)[]

const DO_POSTO = Object.keys({ ...LEMBRADOS_DO_POSTO.porDia, ...LEMBRADOS_DO_POSTO.porMes }) as (keyof Posto)[]

type Registro = Readonly<Record<string, unknown>>

interface Leitura {
  /** O que a folha lê do registro; o resto pode mudar à vontade. */
  campos: readonly string[]
  noDia: (registro: never, dia: Dia) => unknown
}

const leitura = <R>(campos: readonly (keyof R & string)[], noDia: (registro: R, dia: Dia) => unknown): Leitura => ({
  campos,
  noDia,
})

const LEITURAS: Readonly<Record<string, Leitura>> = {
  config: leitura<ParametrosDoDp>(DOS_PARAMETROS, (parametros, dia) => {
    const noDia = cargosNaData({ ...PARAMETROS_DO_DP_PADRAO, ...parametros }, dia)
    return {
      ...Object.fromEntries(DOS_PARAMETROS.map(campo => [campo, noDia[campo]])),
      cargosTirados: null,
      perfis: perfisNaCompetencia(noDia.perfis, dia.slice(0, 7)),
      politicasBeneficio: noDia.politicasBeneficio?.filter(politica => emVigorNoDia(politica, dia)),
      feriadosExtras: noDia.feriadosExtras?.filter(feriado => feriado.startsWith(dia.slice(0, 7))),
    }
  }),
  postos: leitura<Posto>([...DO_POSTO, 'fechaEm'], (posto, dia) => {
    const noDia = naData(posto, dia)
    return [DO_POSTO.map(campo => campo !== 'status' && noDia[campo]), fechouNumDia(posto, dia)]
  }),
  postos_risco: leitura<RiscoDoPosto>(
    ['insalubridadePct', 'adicionalPericulosidade', 'vigenteDe', 'historico'],
    (guardado, dia) => {
      const risco = riscoDoPostoNaCompetencia(guardado, dia)
      return [risco?.insalubridadePct || 0, risco?.adicionalPericulosidade === true]
    },
  ),
  instrumentos: leitura<Instrumento>(
    ['tipo', 'categoria', 'sindicatoLaboralId', 'empresaIds', 'anexos', 'postosQueEscolheram', 'versoes', 'apagada'],
    (instrumento, dia) => {
      const {
        tipo,
        categoria,
        sindicatoLaboralId,
        empresaIds,
        anexos = [],
        postosQueEscolheram,
      } = naData(instrumento, dia)
      const versao = versaoVigente(instrumento, dia)
      const seguem = anexos.map(({ empresaId, preponderante }) => [empresaId, preponderante])
      return versao && [versao, tipo === 'ACT', categoria, sindicatoLaboralId, empresaIds, seguem, postosQueEscolheram]
    },
  ),
  // Os municípios dele dizem que postos a convenção cobre.
  sindicatos: leitura<Sindicato>(['base'], ({ base }) => base),
  // São de uma pessoa só, mas, como na convenção, só refazendo a conta se sabe se mudam o que ela recebe.
  funcionarios: leitura<Funcionario>(['enquadramentoSindical', 'cargo', 'vigenciasContratuais'], (ficha, dia) => {
    const excecao = excecaoNaData(ficha.enquadramentoSindical, dia)
    return [excecao && [excecao.instrumentoId], chaveDoNome(valorNaData(ficha, 'cargo', dia))]
  }),
}

export const VALEM_PARA_TODOS = Object.keys(LEITURAS)

interface Mudanca {
  colecao: string
  antes: Registro | null
  depois: Registro | null
}

/** Ninguém se espera ainda num posto novo, nem segue a convenção de um sindicato novo, nem se pagou a uma ficha nova. */
const SO_PESAM_SE_JA_HAVIA: ReadonlySet<string> = new Set(['postos', 'sindicatos', 'funcionarios'])

/** Só compara o que a folha lê, sem datas: é o que se pode perguntar a cada gravação. */
export const mudouParaTodos = ({ colecao, antes, depois }: Mudanca): boolean =>
  (colecao !== 'config' || (depois ?? antes)?.id === 'dp') &&
  (!SO_PESAM_SE_JA_HAVIA.has(colecao) || (!!antes && !!depois)) &&
  ['anteriores', ...LEITURAS[colecao]!.campos].some(campo => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null))

/** Dizem de quando é o valor, e não qual é, ou são do que a convenção diz e a folha não paga. */
const NAO_PESAM: ReadonlySet<string> = new Set([
  'anteriores',
  'vigenteDe',
  'vigenteAte',
  'substituidaPor',
  'observacoes',
  'estabilidades',
])

const emTexto = (valor: unknown): string =>
  JSON.stringify(valor, (campo, dentro) => (NAO_PESAM.has(campo) ? undefined : (dentro ?? undefined))) ?? ''

/** Este e os que, já pagos, ainda se lembram a alguém. */
function ultimosMeses(hoje: Dia): Mes[] {
  const meses: Mes[] = [hoje.slice(0, 7)]
  while (meses.length <= MESES_PAGOS_A_REVER) meses.push(mesAnterior(meses.at(-1)!))
  return meses
}

/** Os últimos meses em que a folha passa a ler outra coisa. */
export function mesesEmQueMudou({ colecao, antes, depois }: Mudanca, hoje: Dia): Mes[] {
  const { noDia } = LEITURAS[colecao]!
  const ler = (registro: Registro | null, dia: Dia) => emTexto(noDia((registro ?? {}) as never, dia))
  return ultimosMeses(hoje).filter(mes =>
    [`${mes}-01`, ultimoDiaDoMes(mes)].some(dia => ler(antes, dia) !== ler(depois, dia)),
  )
}

type Tabela = Partial<ConvencaoDaBiblioteca> | null

/** O que a folha lê do registro que a plataforma mantém: os pisos só se conferem. */
const adicionaisDaTabela = (tabela: Tabela) => [tabela?.noturno ?? null, tabela?.escala12x36 ?? null]

export const mudouATabela = (antes: Tabela, depois: Tabela): boolean =>
  !iguais(adicionaisDaTabela(antes), adicionaisDaTabela(depois))

/** Os meses em que a versão de uma convenção do ambiente leva esta tabela, como se nela fossem cláusulas. */
export function mesesDaTabela(
  instrumentos: readonly Instrumento[],
  tabelaId: string,
  [antes, depois]: readonly [Tabela, Tabela],
  hoje: Dia,
): Mes[] {
  const comATabela = (instrumento: Instrumento, tabela: Tabela) => ({
    ...instrumento,
    versoes: instrumento.versoes?.map(versao =>
      versao.clausulas?.bibliotecaConvencaoId?.trim() === tabelaId
        ? { ...versao, tabela: adicionaisDaTabela(tabela) }
        : versao,
    ),
  })
  const meses = instrumentos.flatMap(um =>
    mesesEmQueMudou({ colecao: 'instrumentos', antes: comATabela(um, antes), depois: comATabela(um, depois) }, hoje),
  )
  return [...new Set(meses)]
}

/**
 * O que a lei diz e muda o que a pessoa recebe. O imposto é o do mês em que se paga: o da folha, o seguinte ou, das férias que nela
 * começam, o anterior.
 */
const TABELAS_DA_LEI: Readonly<Record<string, { doPagamento?: true }>> = {
  'folha.inss_empregado.tabela': {},
  'folha.irrf.tabela_mensal': { doPagamento: true },
  'folha.irrf.reducao_mensal': { doPagamento: true },
  'folha.salario_familia': {},
  'folha.salario_minimo': {},
}

export const ehTabelaDaLei = (chave: string | undefined): chave is string =>
  chave !== undefined && Object.hasOwn(TABELAS_DA_LEI, chave)

/** Os últimos meses em que a folha passa a ler outra tabela da lei. */
export function mesesDaTabelaDaLei(chave: string, antes: BaseParaCalculo, depois: BaseParaCalculo, hoje: Dia): Mes[] {
  const ler = (mes: Mes, base: BaseParaCalculo) => {
    // As de uma versão anterior do sistema podem não ter esta.
    if (!base.linhas.some(linha => linha.chave === chave && linhaConfirmada(linha))) return null
    const { valor, vigenteDe } = tabelaDoMes(chave, mes, base)
    // A redução do imposto, antes de começar, não se aplica.
    return [valor, vigenteDe <= mes]
  }
  const mudou = (mes: Mes) => !iguais(ler(mes, antes), ler(mes, depois))
  const doPagamento = TABELAS_DA_LEI[chave]?.doPagamento
  return ultimosMeses(hoje).filter(
    mes => mudou(mes) || (doPagamento && [mesAnterior(mes), proximaCompetencia(mes)].some(mudou)),
  )
}
