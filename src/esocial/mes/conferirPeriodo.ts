/*
 * Compares the payroll of a period with what the government returned in its totalizers, and builds
 * the record that represents the period. registroDoPeriodo decides whether there is anything to
 * compare and hands over to conferir. That function first compares person by person against the
 * accepted S-1200 events and, once the period is closed, compares the company totals, including
 * the other establishments of the CNPJ. Terminations and complementary payments join at the
 * company level. Amounts are in cents, and a difference is the government's value minus the
 * payroll's.
 */
import { type EncargosDaEmpresa, fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import {
  type CompetenciaDoEsocial,
  type ConferenciaComOGoverno,
  type DiferencaComOGoverno,
  type ParteDaConferencia,
  situacaoDoMesNoEsocial,
} from '@/cadastro/esocial/competencia'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { percentualDe } from '@/folha/calculo/ganhos'
import type { LinhaDaComplementar } from '@/folha/diferencas/tipos'
import type { AmbienteDoEvento, TotalizadorDoEsocial } from '../tipos'
import { todosOsDemonstrativos, vaiNoPeriodo } from './demonstrativos'
import { type DadosDoPeriodo, ehAnual, folhaEstaFechada, mesDoPeriodo } from './periodo'
import {
  type LinhaDaConferencia,
  linhaDaConferencia,
  somarLinhasDaConferencia,
  ultimosTotais,
  valoresDasGuias,
} from './totaisDoMes'

export interface DadosDaConferencia extends DadosDoPeriodo {
  totalizadores: readonly TotalizadorDoEsocial[]
  /** Das complementares que se declaram no período. */
  complementos?: readonly LinhaDaComplementar[]
  encargos: EncargosDaEmpresa
  baseLegal: BaseParaCalculo
}

/** As dos outros estabelecimentos do CNPJ; nulas quando falta a folha de algum deles. */
export type LinhasDosOutros = readonly LinhaDaConferencia[] | null

/**
 * In cents, for each compared item of a person; it absorbs rounding differences between the two
 * calculations.
 */
const TOLERANCIA_POR_PESSOA = 2
/** O registro tem de caber num documento. */
const DIFERENCAS_GUARDADAS = 2_000

const INCIDENCIA = 'A folha mudou depois do envio, ou a incidência de uma rubrica não é a que a folha usou.'
/**
 * Keyed by the item names used in itensDaPessoa and in the company comparison. An item without an
 * entry, such as fgts, is shown with no probable cause.
 */
const CAUSAS: Readonly<Record<string, string>> = {
  base_cp: INCIDENCIA,
  base_fgts: INCIDENCIA,
  salario_maternidade: INCIDENCIA,
  inss_segurado: 'A base é outra, ou a pessoa tem outro vínculo.',
  previdencia_total:
    'Confira as diferenças por pessoa, se as complementares foram declaradas, e o RAT, o FAP e os terceiros na ficha da empresa.',
}

type Comparado = Pick<DiferencaComOGoverno, 'funcionarioId' | 'nome'> & { item: string; folha: number; governo: number }

/**
 * Equal pairs are dropped and merely counted. With a tolerance of 2, a payroll of 10000 against
 * 10002 is still listed, but marked as within tolerance and without a cause; against 10003 it is a
 * real difference.
 */
function comparar(itens: readonly Comparado[], tolerancia: number): ParteDaConferencia {
  const diferencas = itens.flatMap(({ folha, governo, ...qual }) => {
    // This item carries 0 on both sides, so without the flag it would look like a perfect match
    // and the missing answer would vanish.
    const semResposta = qual.item === 'sem_totalizador'
    if (folha === governo && !semResposta) return []
    const dentroDaTolerancia = !semResposta && Math.abs(governo - folha) <= tolerancia
    const causaProvavel = dentroDaTolerancia ? undefined : CAUSAS[qual.item]
    return {
      ...qual,
      folhaCentavos: folha,
      governoCentavos: governo,
      diferencaCentavos: governo - folha,
      dentroDaTolerancia,
      causaProvavel,
    }
  })
  // Differences beyond the tolerance go first, so the cut on the next line drops the harmless ones
  // before them.
  diferencas.sort((a, b) => Number(a.dentroDaTolerancia) - Number(b.dentroDaTolerancia))
  // conferidos uses the full list, before the cut, so the count stays right however many
  // differences are left out.
  return { conferidos: itens.length - diferencas.length, diferencas: diferencas.slice(0, DIFERENCAS_GUARDADAS) }
}

/**
 * Zeroed starting line for people who have no payroll line of their own in the period; the callers
 * add the id, the name and the amounts they know.
 */
const EM_BRANCO = {
  cpf: '',
  baseCp: 0,
  inssDescontado: 0,
  salarioFamilia: 0,
  salarioMaternidade: 0,
  baseFgts: 0,
  fgts: 0,
  inssPatronal: 0,
  patronalEstimado: false,
}

/** A folha do mês, mais o que o 13º e os seus adiantamentos põem nas bases. */
function linhasDaFolha(dados: DadosDaConferencia): LinhaDaConferencia[] {
  const { perApur, folhas, pessoas, encargos, baseLegal } = dados
  // Without a payroll for the period the map is simply empty, and the people then start from
  // EM_BRANCO.
  const pagas = new Map(
    folhas.find(({ competencia }) => competencia === perApur)?.linhas.map(l => [l.funcionarioId, l]),
  )
  // The statements may belong to other periods, so they are narrowed to this one before being
  // grouped by person.
  const doPeriodo = todosOsDemonstrativos(dados).filter(um => um.perApur === perApur)
  return [...agruparPor(doPeriodo, um => um.funcionarioId)].flatMap(([funcionarioId, dela]) => {
    const ficha = pessoas.get(funcionarioId)
    const paga = pagas.get(funcionarioId)
    // People without a record, or whose statements do not go in this period, are left out, so they
    // are not reported as differences.
    if (!ficha || !vaiNoPeriodo(ficha, perApur, dados.declaradas).vai) return []
    // Someone with just a 13th salary or its advance in the period has no payroll line, and gets a
    // blank one for the additions below.
    const linha = paga ? linhaDaConferencia(paga, ficha.cpf) : { ...EM_BRANCO, funcionarioId, nome: ficha.nome }
    const itens = dela.flatMap(um => um.itens)
    const de = (verba: string) =>
      itens.reduce((soma, item) => soma + (item.verba === verba ? item.vrRubrCentavos : 0), 0)
    const decimo = de('decimoTerceiro')
    // Maternity pay inside the 13th is added in the annual period alone; in a monthly one it is 0
    // and changes nothing.
    const daLicenca = ehAnual(perApur) ? somaDe(dela, um => um.salarioMaternidade ?? 0) : 0
    // An advance enters the FGTS base in the period it is paid, so the final 13th counts just for
    // the rest: 300000 with 150000 of advance deducted adds 150000. The floor at zero keeps a
    // larger deduction from shrinking the month's base.
    const noFgts = Math.max(0, decimo + de('adiantamentoDecimo') - de('descontoAdiantamentoDecimoAnual'))
    // A null amount stays null instead of turning into the addition alone, which would pass for a
    // complete value.
    const mais = (valor: number | null, acrescimo: number) => (valor === null ? null : valor + acrescimo)
    // The employer charge leaves out the maternity part while the base does not: with a 13th of
    // 300000 and 100000 of maternity pay, baseCp grows by 300000 but the charge is taken on
    // 200000.
    return {
      ...linha,
      baseCp: mais(linha.baseCp, decimo),
      inssDescontado: mais(linha.inssDescontado, de('inssDecimo')),
      inssPatronal: mais(linha.inssPatronal, percentualDe(decimo - daLicenca, encargos.inssPatronalPct)),
      salarioMaternidade: linha.salarioMaternidade + daLicenca,
      baseFgts: mais(linha.baseFgts, noFgts),
      fgts: mais(linha.fgts, percentualDe(noFgts, fgtsPctDaPessoa(encargos, ficha, mesDoPeriodo(perApur), baseLegal))),
    }
  })
}

type Apurado = Record<string, number | undefined>

function itensDaPessoa({ funcionarioId, nome, ...folha }: LinhaDaConferencia, governo: Apurado): Comparado[] {
  // Without a contribution base there is no totalizer to compare with. One marker item replaces
  // the whole set, otherwise the person would show a false difference in each amount.
  if (governo.baseCp === undefined) return [{ funcionarioId, nome, item: 'sem_totalizador', folha: 0, governo: 0 }]
  // Maternity pay is compared when the payroll has some; the other pairs go in regardless, with a
  // null or absent value read as 0 on either side.
  const pares = {
    base_cp: [folha.baseCp, governo.baseCp],
    inss_segurado: [folha.inssDescontado, governo.inssCalculado],
    salario_familia: [folha.salarioFamilia, governo.salarioFamilia],
    ...(folha.salarioMaternidade > 0 && {
      salario_maternidade: [folha.salarioMaternidade, governo.salarioMaternidade],
    }),
    base_fgts: [folha.baseFgts, governo.baseFgts],
    fgts: [folha.fgts, governo.fgts],
  }
  return Object.entries(pares).map(([item, [daqui, deLa]]) => ({
    funcionarioId,
    nome,
    item,
    folha: daqui ?? 0,
    governo: deLa ?? 0,
  }))
}

/** O que o governo apurou de cada pessoa nos eventos deste código. */
function apurados({ perApur, eventos, totalizadores }: DadosDaConferencia, codigo: string): Map<string, Apurado> {
  // Totalizers are grouped by the event they answer, then merged into one record per event; where
  // two share a field, the later one in the list wins. An accepted event with no totalizer gives
  // an empty record, which itensDaPessoa reports as unanswered.
  const porEvento = agruparPor(totalizadores, ({ eventoId }) => eventoId)
  return new Map(
    eventos
      .filter(e => e.codigo === codigo && e.situacao === 'aceito' && e.competencia === perApur)
      .map(({ id, referencia }) => [
        referencia?.funcionarioId ?? id,
        Object.assign({}, ...(porEvento.get(id) ?? []).map(({ valores }) => valores)),
      ]),
  )
}

/** As rescisões não passam pela folha: entram nos totais pelo que o governo apurou de cada uma. */
const linhasDasRescisoes = (dados: DadosDaConferencia): LinhaDaConferencia[] =>
  [...apurados(dados, 'S-2299')].map(
    ([funcionarioId, { baseCp = 0, inssCalculado = 0, salarioFamilia = 0, baseFgts = 0, fgts = 0 }]) => ({
      ...EM_BRANCO,
      funcionarioId,
      nome: '',
      baseCp,
      salarioFamilia,
      baseFgts,
      fgts,
      inssDescontado: inssCalculado,
      inssPatronal: percentualDe(baseCp, dados.encargos.inssPatronalPct),
    }),
  )

/** Declara-as o contador: contam nos totais da empresa, e não no que daqui se mandou de cada pessoa. */
const linhasDasComplementares = ({ complementos = [] }: DadosDaConferencia): LinhaDaConferencia[] =>
  complementos.map(({ funcionarioId, funcionarioNome, inssCentavos, inssPatronalCentavos, fgtsCentavos }) => ({
    ...EM_BRANCO,
    funcionarioId,
    nome: funcionarioNome,
    inssDescontado: inssCentavos,
    inssPatronal: inssPatronalCentavos,
    fgts: fgtsCentavos,
  }))

/** O que um estabelecimento soma nos totais que o governo devolve ao CNPJ. */
export const linhasDoEstabelecimento = (
  dados: DadosDaConferencia,
  daFolha = linhasDaFolha(dados),
): LinhaDaConferencia[] => [...daFolha, ...linhasDasRescisoes(dados), ...linhasDasComplementares(dados)]

const UMA_GUIA_SO = 'As guias são do CNPJ inteiro: as mesmas para todos os estabelecimentos, e pagam-se uma vez só.'

function conferir(dados: DadosDaConferencia, fechado: boolean, dosOutros: LinhasDosOutros): ConferenciaComOGoverno {
  // Computed once and reused for the company totals below, which is why linhasDoEstabelecimento
  // accepts the lines as a parameter.
  const linhas = linhasDaFolha(dados)
  const remuneracoes = apurados(dados, 'S-1200')
  const dasPessoas = linhas.flatMap(linha => {
    const apurado = remuneracoes.get(linha.funcionarioId)
    // While the period is open, people without an accepted S-1200 are skipped, as their events may
    // still be on the way. Once it is closed they are compared with an empty record and show up as
    // having no totalizer.
    return apurado || fechado ? itensDaPessoa(linha, apurado ?? {}) : []
  })
  const porPessoa = {
    trabalhador: dasPessoas.length ? comparar(dasPessoas, TOLERANCIA_POR_PESSOA) : undefined,
    toleranciaPorPessoaCentavos: TOLERANCIA_POR_PESSOA,
  }
  const { 'S-5011': s5011, 'S-5012': s5012, 'S-5013': s5013 } = ultimosTotais(dados.totalizadores)
  // The company comparison needs a closed period and the S-5011 total; until both exist, the
  // result has just the part by person.
  if (!fechado || s5011?.valores.totalCr === undefined) return porPessoa

  const todas = [...linhasDoEstabelecimento(dados, linhas), ...(dosOutros ?? [])]
  // Counts distinct people, so someone with both a payroll line and a complementary one, or
  // present in two establishments, counts once.
  const trabalhadores = new Set(todas.map(({ funcionarioId }) => funcionarioId)).size
  const totais = { ...somarLinhasDaConferencia(todas), trabalhadores }
  const guias = valoresDasGuias({ s5011, s5012, s5013, folha: totais })
  // The notice appears when there are other establishments and also when dosOutros is null; an
  // empty list means this one stands alone.
  if (dosOutros?.length !== 0) guias.avisos.push(UMA_GUIA_SO)
  // Null means the payroll of another establishment is missing. The sum would fall short of the
  // government's total for the CNPJ, so the guides are returned without the company comparison.
  if (!dosOutros) return { ...porPessoa, guias }
  const daEmpresa = [
    { item: 'previdencia_total', folha: totais.inssSegurados + totais.inssPatronal, governo: s5011.valores.totalCr },
  ]
  // FGTS is compared when S-5013 brought a value; reading its absence as 0 would report the whole
  // amount as a difference.
  if (s5013?.valores.fgts !== undefined)
    daEmpresa.push({ item: 'fgts', folha: totais.fgts, governo: s5013.valores.fgts })
  // The company tolerance grows by one cent per worker: with 150 workers, a total may be off by up
  // to 150 cents and still be within tolerance.
  return {
    ...porPessoa,
    totais,
    empresa: comparar(daEmpresa, totais.trabalhadores),
    toleranciaConsolidadoCentavos: totais.trabalhadores,
    guias,
  }
}

/**
 * The id depends on nothing but company, environment and period, so rebuilding the record gives
 * the same id, and tests do not mix with production.
 */
export const idDaCompetencia = (empresaId: string, ambiente: AmbienteDoEvento, perApur: string): string =>
  `${empresaId}_${ambiente}_${perApur}`

export const situacaoDoPeriodo = ({ perApur, eventos }: Pick<DadosDoPeriodo, 'perApur' | 'eventos'>) =>
  situacaoDoMesNoEsocial(eventos.filter(({ competencia }) => competencia === perApur))

/** Sem a folha fechada não há com que comparar, e o registro sai sem a conferência. */
export function registroDoPeriodo(
  dados: DadosDaConferencia,
  ambiente: AmbienteDoEvento,
  atualizadaEm: string,
  dosOutros: LinhasDosOutros = [],
): CompetenciaDoEsocial {
  const { perApur, empresa } = dados
  const situacao = situacaoDoPeriodo(dados)
  // Being closed widens the comparison and also lets an establishment without a payroll be
  // compared, provided dosOutros has lines; null or an empty list does not do.
  const fechado = situacao === 'fechada'
  // Um estabelecimento sem empregados não tem folha, e a guia também é dele.
  const temComQueComparar = folhaEstaFechada(dados) || (fechado && !!dosOutros?.length)
  return {
    id: idDaCompetencia(empresa.id, ambiente, perApur),
    empresaId: empresa.id,
    competencia: perApur,
    ambiente,
    situacao,
    atualizadaEm,
    indApuracao: ehAnual(perApur) ? 2 : 1,
    conferencia: temComQueComparar ? conferir(dados, fechado, dosOutros) : undefined,
  }
}
