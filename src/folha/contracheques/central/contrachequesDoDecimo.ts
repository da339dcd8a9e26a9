/*
 * Builds the payslips of one 13th-salary instalment from the closings of a year. Closings are
 * first narrowed to the year and instalment asked for; the closed ones yield items and the others
 * are handed back as reopened. For each line, the entries are built first, the totals are added up
 * from them, and the net comes from the stored line. Payment and person data are then joined in
 * and the result is checked by `itemConferido`.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { centavosParaCsv } from '@/data/csv/csv'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import {
  competenciaDoDecimo,
  type DecimoFechado,
  type LinhaDoDecimoFechado,
  type ParcelaDoDecimo,
  pagamentosDoDecimo,
} from '../../decimo/decimoFechado'
import { pagamentoNoContracheque } from '../../fechamento/partesDoPagamento'
import { type CodigosDasVerbas, codigosDasVerbas } from '../codigosDasVerbas'
import { empresaDoContracheque, pessoaDoContracheque } from '../contrachequeDoMes'
import type { DocumentoDePagamento, VerbaDoContracheque } from '../documento'
import { dinheiro } from '../papel/formatos'
import { itemConferido, peloNome } from './itemDaCentral'

/**
 * Fields may be absent from a stored line, so the readers below supply zeros or drop the entry.
 */
type Linha = Partial<LinhaDoDecimoFechado>

/** No 13º completo, `primeiraParcelaCentavos` é tudo o que se adiantou, com o que saiu nas férias. */
function adiantado({ primeiraParcelaCentavos = 0, adiantamentoFeriasCentavos = 0 }: Linha) {
  // The holiday share is capped at the total advanced, so the rest can't go negative. With 50000
  // advanced and 30000 from holidays, 20000 is left for the instalment; with 60000 from holidays,
  // the split is 50000 and 0.
  const nasFerias = Math.min(adiantamentoFeriasCentavos, primeiraParcelaCentavos)
  return { nasFerias, naParcela: primeiraParcelaCentavos - nasFerias }
}

function verbasDoDecimo(linha: Linha, parcela: ParcelaDoDecimo, codigos: CodigosDasVerbas): VerbaDoContracheque[] {
  // A verba missing from the company's code map gets a null code instead of failing.
  const verba = (descricao: string, de = '') => ({ codigo: codigos.get(de) ?? null, descricao, referencia: null })
  const referencia = `${linha.avos ?? 0}/12 avos`
  // The first instalment is a single earning with no deductions; what follows handles the full
  // 13th.
  if (parcela === 'primeira') {
    const provento = linha.primeiraParcelaCentavos ?? 0
    return [{ ...verba('13º salário — 1ª parcela (adiantamento)', 'adiantamentoDecimo'), referencia, provento }]
  }
  const { naParcela, nasFerias } = adiantado(linha)
  // These are candidates only: the filter below keeps those with a non-zero amount on either side.
  // The balance owed sits on the earnings side so the totals can meet. With a gross of 100000,
  // INSS of 8000 and 100000 already advanced, a balance of 8000 brings both sides to 108000 and
  // the net to zero.
  const seHouver: VerbaDoContracheque[] = [
    { ...verba('1ª parcela do 13º (já paga)', 'descontoAdiantamentoDecimoAnual'), desconto: naParcela },
    { ...verba('Adiantamento do 13º pago nas férias', 'descontoAdiantamentoDecimoAnual'), desconto: nasFerias },
    { ...verba('INSS sobre o 13º', 'inssDecimo'), desconto: linha.inssCentavos },
    { ...verba('IRRF sobre o 13º', 'irrfDecimo'), desconto: linha.irrfCentavos },
    { ...verba('Saldo devedor do 13º (a descontar em folha)'), provento: linha.aDescontarDepoisCentavos },
  ]
  // The 13th itself stays outside the filter, so it is printed even when the gross is zero.
  return [
    { ...verba('13º salário', 'decimoTerceiro'), referencia, provento: linha.brutoCentavos ?? 0 },
    ...seHouver.filter(({ provento, desconto }) => provento || desconto),
  ]
}

function mensagensDoDecimo(linha: Linha, parcela: ParcelaDoDecimo): string[] {
  const { adiantamentoFeriasCentavos: nasFerias, aDescontarDepoisCentavos: saldo } = linha
  const frases =
    parcela === 'primeira'
      ? [
          'O INSS e o imposto de renda do 13º são descontados de uma vez, na 2ª parcela.',
          nasFerias && `Já foi adiantado nas férias: R$ ${centavosParaCsv(nasFerias)} — por isso a 1ª parcela é menor.`,
        ]
      : [
          saldo &&
            `O que já foi adiantado passou do 13º devido: o saldo de ${dinheiro(saldo)} fica registrado e será descontado em folha, em lançamento do Departamento Pessoal.`,
        ]
  // A zero or missing amount leaves 0 or undefined in place of its sentence; only real strings go
  // on.
  return frases.filter(frase => typeof frase === 'string')
}

/**
 * The net is read from the line and not computed from the totals, so a stored value that disagrees
 * with the entries stays visible as a difference.
 */
function valoresDoDecimo(linha: Linha, parcela: ParcelaDoDecimo, codigos: CodigosDasVerbas) {
  const verbas = verbasDoDecimo(linha, parcela, codigos)
  const soma = (lado: 'provento' | 'desconto') => verbas.reduce((total, verba) => total + (verba[lado] ?? 0), 0)
  // Just 'anual' gives a 'decimo2' document, with an INSS base and the earlier instalment in
  // `extras`.
  const completo = parcela === 'anual'
  return {
    tipo: completo ? 'decimo2' : 'decimo1',
    verbas,
    totalProventos: soma('provento'),
    totalDescontos: soma('desconto'),
    liquido: (completo ? linha.segundaParcelaCentavos : linha.primeiraParcelaCentavos) ?? 0,
    bases: { baseFgts: null, fgtsMes: null, baseInss: completo ? (linha.brutoCentavos ?? 0) : null },
    mensagens: mensagensDoDecimo(linha, parcela),
    extras: { decimo: { avos: linha.avos ?? 0, primeiraParcela: completo ? adiantado(linha).naParcela : null } },
  } satisfies Partial<DocumentoDePagamento>
}

interface Pedido {
  ano: number
  parcela: ParcelaDoDecimo
  fechamentos: readonly DecimoFechado[]
  fichas: readonly Funcionario[]
  empresas: readonly Empresa[]
  rubricas: readonly RubricaDaEmpresa[]
}

export function contrachequesDoDecimo({ ano, parcela, fechamentos, fichas, empresas, rubricas }: Pedido) {
  const empresaPorId = mapaPorId(empresas)
  const lembrar = criarMemoria<Map<string, Funcionario>>()
  // Keyed by month, so closings that share a competência can share one map of cards as they stood
  // then.
  const fichasNoMes = (mes: Mes) => lembrar(mes, () => mapaPorId(fichas.map(ficha => noContratoDoMes(ficha, mes))))
  // `ano` goes through `Number`, so a year stored as the text "2026" still matches 2026.
  const daParcela = fechamentos.filter(fechamento => Number(fechamento.ano) === ano && fechamento.parcela === parcela)

  function itensDe(fechamento: DecimoFechado) {
    const { id: fechamentoId, empresaId, fechadaEm, linhas = [] } = fechamento
    const competencia = competenciaDoDecimo(fechamento)
    const fichaPorId = fichasNoMes(competencia)
    const empresa = empresaDoContracheque(empresaPorId.get(empresaId))
    const codigos = codigosDasVerbas(rubricas, empresaId, competencia, fechadaEm)
    // Lines with no person id, or marked `jaTinhaSaido`, produce no payslip.
    return linhas
      .filter(({ funcionarioId, jaTinhaSaido }) => funcionarioId && !jaTinhaSaido)
      .map(linha => {
        const { funcionarioId } = linha
        // A line with no matching card still gets its payslip: the name comes from the line, or is
        // 'Colaborador' if that is empty too.
        const ficha = fichaPorId.get(funcionarioId) ?? null
        const contracheque: DocumentoDePagamento = {
          ...valoresDoDecimo(linha, parcela, codigos),
          origem: 'congelado',
          competencia,
          empresa,
          ...pagamentoNoContracheque(pagamentosDoDecimo(fechamento, linha)),
          pessoa: pessoaDoContracheque({ ...ficha, nome: ficha?.nome || linha.nome || 'Colaborador' }),
        }
        return itemConferido({ funcionarioId, ficha, empresaId, fechamentoId, contracheque })
      })
  }

  // Reopened means any situation other than 'fechada'. Those closings give no items, but are
  // returned so the caller can tell them from an instalment that was never closed.
  return {
    itens: peloNome(daParcela.filter(({ situacao }) => situacao === 'fechada').flatMap(itensDe)),
    reabertos: daParcela.filter(({ situacao }) => situacao !== 'fechada'),
  }
}
