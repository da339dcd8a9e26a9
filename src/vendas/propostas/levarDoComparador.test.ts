/*
 * Checks that a scale priced in the comparison keeps its price once it is carried into a proposal,
 * and that any gap is explained in words. The helper levar runs the whole path: compare a
 * scenario, serialise the first scale, merge it into a proposal, and return the warnings, the
 * merged proposal and the compared price. Both sides share one set of rules, so a gap between
 * totals comes from what the proposal can't carry or from what it already held.
 */
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Cargo } from '@/cadastro/tipos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { escalaParaAProposta } from '../comparar/levarParaAProposta'
import { CENARIO_DE_SEMPRE, type Cenario, compararCenario } from '../comparar/useComparacao'
import { levarDoComparador } from './levarDoComparador'
import { novaProposta } from './novaProposta'
import { type PropostaComPreco, precificarProposta } from './precoDaProposta'
import { abrirProposta } from './salvarProposta'

/**
 * Pays a Vigilante 260_000 centavos against the company's 200_000 in CARGOS, so using the wrong
 * salary source shows up in the total. It lists no cleaning role.
 */
const CONVENCAO: ConvencaoDaBiblioteca = {
  id: 'cct',
  nome: 'Vigilantes 2026',
  categoria: 'vigilancia',
  vigenteDe: '2026-03-01',
  tabelaDeFuncoes: [{ nome: 'Vigilante', centavos: 260_000 }],
}
const CARGOS: Cargo[] = [
  { nome: 'Vigilante', salarioBaseCentavos: 200_000 },
  { nome: 'Auxiliar de Limpeza', salarioBaseCentavos: 160_000 },
]
const com = (cargos: Cargo[]) => ({
  config: { ...PARAMETROS_DO_DP_PADRAO, cargos } as ParametrosDoDp,
  convencoes: [CONVENCAO],
  dia: '2026-12-28',
  baseLegal: fonteDaBase(),
})
const REGRAS = com(CARGOS)
/**
 * The holiday is off here, so tests that don't ask for it expect no warning about hours.
 */
const CENARIO: Cenario = {
  ...CENARIO_DE_SEMPRE,
  funcao: 'Vigilante',
  fim: '19:00',
  feriado: false,
  contrato: '2026-12',
}
const total = (proposta: PropostaComPreco, regras = REGRAS) =>
  formatarCentavos(precificarProposta(proposta, regras).resultado.totalMensalCentavos)

/** Compara, e leva a primeira escala à proposta. */
function levar(mudanca: Partial<Cenario>, atual = abrirProposta(novaProposta()), regras = REGRAS) {
  const cenario = { ...CENARIO, ...mudanca }
  // The comparison's today is the rules' own day; with two different days the two prices could
  // follow different dates.
  const comparacoes = compararCenario({ cenario, ...regras, hoje: regras.dia })
  const [opcao] = comparacoes.comparacao.escalas
  const escala = escalaParaAProposta(opcao!, cenario, comparacoes)
  const trazido = levarDoComparador(JSON.stringify(escala), atual, { regras, empresas: [], regimeTravado: false })!
  // The first warning only says where the posts came from, so it is dropped. Non-breaking spaces
  // become plain ones so the expected texts can be typed normally.
  const avisos = trazido.avisos.slice(1).map(aviso => aviso.replaceAll('\u00a0', ' '))
  return {
    avisos,
    proposta: { ...atual, ...trazido.mudanca },
    comparado: formatarCentavos(opcao!.precoMensalCentavos!),
  }
}

test('a proposta cobra o mês que se comparou, e diz os dois totais e o que os separa', () => {
  const regras = com([{ nome: 'Vigilante', salarioBaseCentavos: 220_000 }])
  // Regime and start month travel with the scale, so taxes are no reason for the gap of R$
  // 1.112,61. Two reasons remain, hence the plural "contam".
  const cenario = { fim: '07:00', periculosidade: true, feriado: true, regime: 'presumido' }
  const { avisos, proposta } = levar(cenario, undefined, regras)
  expect(proposta).toMatchObject({ inicioVigencia: '2026-12', prazoContratoMeses: 12 })
  expect(avisos).toEqual([
    expect.stringMatching(/^O feriado trabalhado e o intervalo pago/),
    'A comparação deu R$ 35.171,15 por mês, e esta proposta dá R$ 34.058,54: lá contam o feriado trabalhado e as pessoas repartidas por igual entre os turnos.',
  ])
})

test('a convenção vai junto, e cada função só segue a que a cobre', () => {
  const guardas = levar({ convencao: 'cct' })
  expect([guardas.comparado, total(guardas.proposta), guardas.avisos]).toEqual([
    formatarCentavos(1_660_560),
    formatarCentavos(1_660_560),
    [],
  ])
  // The cleaning role isn't covered by the agreement, so the proposal must not receive it.
  expect(levar({ funcao: 'Auxiliar de Limpeza', convencao: 'cct' }).proposta.convencao).toBeUndefined()
  const soLimpeza = levar({ funcao: 'Auxiliar de Limpeza' })
  // Adds cleaning to a proposal that already follows the guards' agreement. Old lines stay first,
  // and that agreement stays in place.
  const { proposta, avisos } = levar({ funcao: 'Auxiliar de Limpeza' }, guardas.proposta)
  expect(avisos).toEqual([])
  expect(proposta.itens.map(({ cargo }) => cargo)).toEqual(['Vigilante', 'Auxiliar de Limpeza'])
  // Priced alone, each line must match its own comparison: cleaning ignores the agreement it sits
  // beside, and the guard still follows it.
  expect(total({ ...proposta, itens: proposta.itens.slice(1) })).toBe(soLimpeza.comparado)
  expect(total({ ...proposta, itens: proposta.itens.slice(0, 1) })).toBe(guardas.comparado)
})

test('a convenção que já acabou vem com o preço que fez, e só o feriado separa os dois totais', () => {
  // The agreement ended four days before the pricing day, yet it is still in the library and must
  // still be found by id.
  const regras = { ...REGRAS, dia: '2027-01-04', convencoes: [{ ...CONVENCAO, vigenteAte: '2026-12-31' }] }
  const { avisos, proposta } = levar({ convencao: 'cct', feriado: true, contrato: '2027-01' }, undefined, regras)
  // Index 0 is the warning about hours, so the gap is at 1. A single reason starting with "o "
  // takes the singular "conta".
  expect(avisos[1]).toBe(
    'A comparação deu R$ 16.976,67 por mês, e esta proposta dá R$ 16.605,60: lá conta o feriado trabalhado.',
  )
  expect(precificarProposta(proposta, regras).resultado.avisos.map(({ texto }) => texto)).toContainEqual(
    expect.stringContaining('valeu até 31/12/2026'),
  )
})

test('quem compara outra vez a mesma função fica a saber da linha antiga, e por que o preço é outro', () => {
  // The new scenario brings no agreement or regime, so the proposal keeps its own, and the same
  // posts cost differently here. The existing Vigilante line also changes the wording to "aqui
  // estes postos dão".
  const { avisos } = levar(
    {},
    { ...levar({ convencao: 'cct' }).proposta, regime: 'presumido', modoTributo: 'calculado' },
  )
  expect(avisos).toEqual([
    expect.stringMatching(
      /^A comparação deu R\$ 12.865,95 por mês, e aqui estes postos dão .*: lá contam outros salários e outros tributos\.$/,
    ),
    'A proposta já tinha Vigilante: apague a linha antiga se esta a substitui.',
  ])
})
