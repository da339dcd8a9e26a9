/*
 * Pins down how profiles and people keep their past: which values applied in a month, which
 * profile a person had then, and what a change writes. It also covers the personal exception laid
 * over a profile and the choice between the post's profile and the function's. Most cases use
 * fixed months so the expected values can be traced by hand; the table of changes made today works
 * relative to the current month.
 */
import { describe, expect, test } from 'vitest'
import { mesAnterior } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import type { PerfilBeneficio } from '../tipos'
import { sugestaoDePerfilDoPosto } from './perfilDoPosto'
import {
  competenciaAtual,
  desfazerUltimaVersaoDoPerfil,
  idDoPerfilNaCompetencia,
  novaVersaoDoPerfil,
  perfilEfetivo,
  perfilNaCompetencia,
  trocarPerfilDaPessoa,
} from './perfis'

/**
 * Has two older versions and a gap from 2026-05 to 2026-07 that neither covers. The null in the
 * second means there was no discount rule then, unlike the first, which says nothing about it.
 */
const A: PerfilBeneficio = {
  id: 'a',
  nome: 'Vigilante',
  cargos: ['Vigilante'],
  vrValorDiaCentavos: 3500,
  vrDesconto: { base: 'fixo', fixoCentavos: 1000 },
  vigenteDe: '2026-08',
  anteriores: [
    { ate: '2025-12', vrValorDiaCentavos: 3000 },
    { ate: '2026-04', vrValorDiaCentavos: 3200, vrDesconto: null },
  ],
}
const B: PerfilBeneficio = { id: 'b', nome: 'Líder', vrValorDiaCentavos: 4000 }

// 2026-06 falls in the gap and takes the last version, 3200; 2026-08 is the first month of the
// current values.
test.each([
  ['2025-06', 3000],
  ['2026-04', 3200],
  ['2026-06', 3200],
  ['2026-08', 3500],
])('em %s valem os valores daquele mês', (mes, valor) =>
  expect(perfilNaCompetencia(A, mes).vrValorDiaCentavos).toBe(valor),
)

test('valores novos não mexem nos meses de antes, e desfazê-los devolve o perfil', () => {
  const quem = { em: '2025-12-20T12:00:00Z' }
  // The new values are spread over the result because novaVersaoDoPerfil just stores the old ones
  // and moves the start month.
  const novo = { ...novaVersaoDoPerfil(B, '2026-01', quem)!, vrValorDiaCentavos: 4400, vaValorCentavos: 20_000 }
  const dezembro = perfilNaCompetencia(novo, '2025-12')
  // The food allowance did not exist before, so December must show it as absent rather than
  // inherit 20000.
  expect([dezembro.vrValorDiaCentavos, dezembro.vaValorCentavos]).toEqual([4000, undefined])
  // A second version starting in the same month is refused, which keeps the first snapshot as the
  // true past.
  expect(novaVersaoDoPerfil(novo, '2026-01', quem)).toBeNull()
  // A partial match is used because undoing writes explicit zeros for some numeric fields that
  // were absent.
  expect(desfazerUltimaVersaoDoPerfil(novaVersaoDoPerfil(novo, '2026-05', quem)!)).toMatchObject(novo)
  // B had no start month, so undoing removes it again, and with no versions left a further undo
  // gives null.
  const deVolta = desfazerUltimaVersaoDoPerfil(novo)!
  expect([deVolta.vrValorDiaCentavos, deVolta.vigenteDe, desfazerUltimaVersaoDoPerfil(deVolta)]).toEqual([
    4000,
    undefined,
    null,
  ])
})

// The end month is inclusive: April still belongs to the old profile and May to the current one.
test('o mês passado continua com o perfil que a pessoa tinha', () => {
  const pessoa = { perfilBeneficioId: 'b', perfisAnteriores: [{ perfilId: 'a', ate: '2026-04', por: null, em: '' }] }
  expect(['2026-04', '2026-05'].map(mes => idDoPerfilNaCompetencia(pessoa, mes))).toEqual(['a', 'b'])
})

test('trocar de perfil guarda o de antes até o mês passado, e trocar de novo no mesmo mês não repete nada', () => {
  const troca = { aPartirDe: '2026-05', origem: 'funcao', por: 'u1', em: 'agora' }
  const quem = { por: 'u1', em: 'agora' }
  const emB = trocarPerfilDaPessoa({ perfilBeneficioId: 'a' }, 'b', troca)
  expect(emB).toEqual({
    perfilBeneficioId: 'b',
    perfisAnteriores: [{ perfilId: 'a', ate: '2026-04', ...quem }],
    perfilBeneficioOrigem: { tipo: 'funcao', ...quem },
  })
  // In April the person had A whichever profile they pass through in May, so the history is
  // unchanged and its key is left out of the result.
  expect(trocarPerfilDaPessoa(emB, 'c', troca)).not.toHaveProperty('perfisAnteriores')
  // Going back to A in the same month makes the stored entry pointless, so the history is emptied
  // explicitly.
  expect(trocarPerfilDaPessoa(emB, 'a', troca).perfisAnteriores).toEqual([])
  // With no start month and no history, nothing is known about the past, so no blank entry is
  // written and the first profile also applies backwards.
  expect(trocarPerfilDaPessoa({}, 'a', { em: 'agora' })).toEqual({
    perfilBeneficioId: 'a',
    perfilBeneficioOrigem: null,
  })
})

test('o primeiro perfil, dado a partir de um mês, não desconta os vales que antes dele ninguém comprou', () => {
  const pessoa = trocarPerfilDaPessoa({}, 'a', { aPartirDe: '2027-01' })
  const em = (mes: string) => idDoPerfilNaCompetencia(pessoa, mes)
  // Giving a start month stores a blank entry up to 2026-12, and that blank must not be read as
  // the current profile.
  expect(['2026-11', '2026-12', '2027-01'].map(em)).toEqual(['', '', 'a'])
  // The second change adds A up to 2027-02 after the blank entry, giving three distinct periods.
  const outro = trocarPerfilDaPessoa(pessoa, 'b', { aPartirDe: '2027-03' })
  expect(['2026-12', '2027-02', '2027-03'].map(mes => idDoPerfilNaCompetencia(outro, mes))).toEqual(['', 'a', 'b'])
})

// The number is how many months from now the first change starts, negative for the past. A second
// change to B, starting now, must then leave last month as the final column says.
test.each<[string, object, string, number, string]>([
  ['o que só valia deste mês em diante', {}, 'a', 0, ''],
  ['o que só começava daqui a dois meses', {}, 'a', 2, ''],
  ['nenhum, depois de já ter tido um', { perfilBeneficioId: 'a' }, '', -3, ''],
  ['o único que sempre teve', { perfilBeneficioId: 'a' }, 'a', 0, 'a'],
])('trocado hoje na ficha %s, o novo não vale para trás', (_, antes, id, daquiA, noMesPassado) => {
  const hoje = competenciaAtual()
  // The result holds just the fields that changed, so it is spread over the person to keep the
  // others. A negative count makes mesAnterior move forward.
  const pessoa = { ...antes, ...trocarPerfilDaPessoa(antes, id, { aPartirDe: mesAnterior(hoje, -daquiA) }) }
  const outro = { ...pessoa, ...trocarPerfilDaPessoa(pessoa, 'b', {}) }
  expect([mesAnterior(hoje), hoje].map(mes => idDoPerfilNaCompetencia(outro, mes))).toEqual([noMesPassado, 'b'])
})

describe('exceção da ficha', () => {
  // Runs in 2026-09, when the current values of A apply, so differences come from the exception
  // alone.
  const comExcecao = (excecao: object, perfilBeneficioId = 'a') =>
    perfilEfetivo(
      [A, B],
      { perfilBeneficioId, beneficioExcecao: { de: '2026-09', motivo: 'gestora', ...excecao } },
      '2026-09',
    )
  // The zero has to survive as a value, and a percentage in the exception removes the profile's
  // fixed discount, since the two would compete.
  test('zero tira o benefício, e o percentual dela vale no lugar da regra do perfil', () => {
    const perfil = comExcecao({ vrValorDiaCentavos: 0, vrCoparticipacaoPct: 5 })
    expect(perfil).toMatchObject({ vrValorDiaCentavos: 0, nome: 'Vigilante + exceção da ficha (gestora)' })
    expect(perfil).not.toHaveProperty('vrDesconto')
  })
  test('só com motivo, nada muda; sem perfil, vale sozinha', () => {
    // An exception without a usable number returns the month's profile as it is, including its
    // name.
    expect(comExcecao({})).toEqual(A)
    expect(comExcecao({ vaValorCentavos: 9000 }, 'apagado')).toMatchObject({ id: '__excecao', vaValorCentavos: 9000 })
  })
  // Just the benefit given a value changes its unit; the other one stays monthly.
  test('o "por dia" dela continua por dia num perfil que paga por mês', () => {
    const mensal: PerfilBeneficio = { id: 'm', nome: 'Mensal', vtUnidade: 'mes', vrUnidade: 'mes' }
    const efetivo = (valores: object) =>
      perfilEfetivo(
        [mensal],
        { perfilBeneficioId: 'm', beneficioExcecao: { de: '2026-09', motivo: 'x', ...valores } },
        '2026-09',
      )
    expect(efetivo({ vrValorDiaCentavos: 3500 })).toMatchObject({ vrUnidade: 'dia', vtUnidade: 'mes' })
    expect(efetivo({ vtValorDiaCentavos: 940 })).toMatchObject({ vrUnidade: 'mes', vtUnidade: 'dia' })
  })
  // The number of days makes the exception count, but the unit is ignored because no amount comes
  // with it.
  test('unidade sem valor não vale', () =>
    expect(comExcecao({ vaUnidade: 'dia', diasMes: 20 })).not.toHaveProperty('vaUnidade'))
})

describe('o perfil que se sugere', () => {
  const linha = { perfilId: 'b', motivo: 'contrato' as const, vigenteDe: '2026-01-01' }
  const posto = { id: 'p1', nome: 'Portaria', clienteId: 'c', perfisDeBeneficio: [linha] } satisfies Posto
  // The capitals check that the function is matched by its normalized name.
  const sugerir = (atual: string, noPosto: Posto | null) =>
    sugestaoDePerfilDoPosto([A, B], 'VIGILANTE', atual, noPosto, '2026-09-01')
  // The alternative shows up in one case alone: in the others there is no post row, or the
  // function's profile is the one the person already has.
  test.each([
    ['o da função, para quem não tem nenhum', '', null, 'sugerir', 'a', undefined],
    ['o do posto, com o da função de alternativa', '', posto, 'sugerir', 'b', 'a'],
    ['o do posto, a quem tem o da função', 'a', posto, 'outroDoPosto', 'b', undefined],
    ['o da função, a quem tem outro', 'b', null, 'outroDaFuncao', 'a', undefined],
  ])('%s', (_, atual, noPosto, tipo, id, alternativa) => {
    const sugestao = sugerir(atual, noPosto)
    expect([sugestao?.tipo, sugestao?.perfil.id, sugestao?.alternativa?.perfil.id]).toEqual([tipo, id, alternativa])
  })
  // The suggestion is asked for on 1 September, a day after the row ended. It falls back to the
  // function's profile, which this person already has, so nothing is left to suggest.
  test('nada, a quem já tem o do posto ou quando a linha dele venceu', () => {
    expect(sugerir('b', posto)).toBeNull()
    const vencida = { ...posto, perfisDeBeneficio: [{ ...linha, vigenteAte: '2026-08-31' }] }
    expect(sugerir('a', vencida)).toBeNull()
  })
})
