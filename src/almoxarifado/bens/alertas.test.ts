/*
 * Fixes which warnings an asset raises, with their level, exact wording and limits in days, and
 * then the two day counters used for dates. Each case changes a few fields of an asset that raises
 * no warning, so whatever appears comes from that change.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import type { Ativo } from '../tipos'
import { alertasDoAtivo, type ContextoDosAlertas } from './alertas'
import { diasAte, diasParado } from './diasDoBem'

const HOJE = '2026-03-10'
/**
 * The hour matters, because at 18:00 UTC the day HOJE is 0 days away, while earlier the same day
 * it still counts as 1.
 */
const TARDE = Date.parse(`${HOJE}T18:00:00Z`)
const ha = (dias: number) => new Date(TARDE - dias * 86_400_000).toISOString()
const daqui = (dias: number) => somarDias(HOJE, dias)

/**
 * Without a date there is no extra expiry; with one, a single entry labelled CA do colete is
 * returned for whichever asset is asked about.
 */
const contexto = (vence?: string): ContextoDosAlertas => ({
  agoraMs: TARDE,
  pessoasDesligadas: new Set(['ana']),
  vencimentosDe: () => (vence ? [{ rotulo: 'CA do colete', data: vence }] : []),
})
/**
 * Both derivadoEm and a recent vistoEm are needed for silence: taking either away raises a warning
 * of its own.
 */
const emDia: Ativo = { id: 'b', patrimonio: 'PAT-1', categoria: 'Rádio HT', derivadoEm: ha(9), vistoEm: ha(1) }
const alertas = (campos: Partial<Ativo>, vence?: string) =>
  alertasDoAtivo({ ...emDia, ...campos }, TARDE, contexto(vence)).map(({ nivel, texto }) => `${nivel}: ${texto}`)

const comAna = { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' } as const

// Missing a check warns at 90 days and turns grave at 180, with 89 still silent. An expired
// garantia says nothing, but an expired seguro is grave. A service done 45 days ago on a 30-day
// interval is 15 days late, and grave only for criticidade A. Repairs at 40 percent of the price
// pass, 50 percent warns.
test.each<[Partial<Ativo>, string[], string?]>([
  [{}, []],
  [{ estado: 'baixado', ...comAna, garantiaAte: daqui(5) }, []],
  [{ estado: 'extraviado' }, ['grave: Extraviado — sem baixa nem localização']],
  [comAna, ['grave: Está com Ana, que não está mais ativo', 'atencao: Entregue sem termo assinado']],
  [{ vistoEm: null }, ['atencao: Nunca foi conferido depois do cadastro']],
  [
    { vistoEm: null, derivadoEm: null },
    ['grave: O servidor ainda não montou a ficha deste bem — ele não aparece em posto nenhum'],
  ],
  [{ vistoEm: ha(89) }, []],
  [{ vistoEm: ha(90) }, ['atencao: Sem conferir há 90 dias']],
  [{ vistoEm: ha(180) }, ['grave: Sem conferir há 180 dias']],
  [{ garantiaAte: daqui(-2) }, []],
  [{ garantiaAte: HOJE }, ['atencao: Garantia vence em 0 dia(s)']],
  [{ seguroAte: daqui(-3) }, ['grave: Seguro: vencido há 3 dia(s)']],
  [{}, ['atencao: CA do colete: vence hoje'], HOJE],
  [{}, [], daqui(61)],
  // A fidelidade tem o seu próprio aviso.
  [{ fidelidadeAte: daqui(9) }, ['atencao: Fidelidade termina em 9 dia(s)'], daqui(9)],
  [{ estado: 'manutencao', vistoEm: ha(30) }, ['atencao: Na assistência há 30 dias']],
  [{ preventivaCadaDias: 30 }, ['atencao: Preventiva prevista, mas nunca registrada']],
  [
    { preventivaCadaDias: 30, preventivaEm: ha(45), criticidade: 'B' },
    ['atencao: Preventiva atrasada 15 dia(s) (a cada 30)'],
  ],
  [
    { preventivaCadaDias: 30, preventivaEm: ha(45), criticidade: 'A' },
    ['grave: Preventiva atrasada 15 dia(s) (a cada 30)'],
  ],
  [{ valorAquisicaoCentavos: 100, custoManutencaoCentavos: 40 }, []],
  [
    { valorAquisicaoCentavos: 100, custoManutencaoCentavos: 50 },
    ['atencao: Já custou 50% do valor de compra em conserto — avalie trocar'],
  ],
])('%o', (campos, esperados, vence) => {
  expect(alertas(campos, vence)).toEqual(esperados)
})

test('o próprio dia conta até o meio-dia', () => {
  // At 13:00 UTC the date still counts as one day ahead, so the noon in question is not that of
  // UTC.
  expect(diasAte(HOJE, Date.parse(`${HOJE}T13:00:00Z`))).toBe(1)
  expect(diasAte(HOJE, TARDE)).toBe(0)
  expect(diasAte(daqui(-1), TARDE)).toBe(-1)
  // Text that is not a date gives null, which keeps it apart from a real 0.
  expect(diasAte('em breve', TARDE)).toBeNull()
})

test('só espera por um destino o que está pronto e não é de ninguém', () => {
  // The wait runs from movidoEm, 40 days, and not from the check made 3 days ago. Being at a posto
  // or in repair is not waiting, hence null below.
  expect(diasParado({ posseTipo: 'almoxarifado', movidoEm: ha(40), vistoEm: ha(3) }, TARDE)).toBe(40)
  expect(diasParado({ posseTipo: 'posto', movidoEm: ha(40) }, TARDE)).toBeNull()
  expect(diasParado({ estado: 'manutencao', movidoEm: ha(40) }, TARDE)).toBeNull()
})
