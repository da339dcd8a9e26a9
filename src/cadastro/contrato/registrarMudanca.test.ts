/*
 * Fixes the rules for registering, re-dating and correcting contract changes, mostly on one person
 * whose salary rose from 2000 to 3000 cents on 2026-05-20 with effect from 2026-03-01. A table
 * covers the refusals, each row overriding a request that would otherwise pass. The remaining
 * tests cover same-day merging, retroactive limits and the wording of corrections.
 */
import { expect, test } from 'vitest'
import { corrigirMudancaDeContrato, diferencasDoContrato, explicarCorrecao } from './corrigirMudanca'
import { type PedidoDeMudanca, registrarMudancaDeContrato, trocarDataDaMudanca } from './registrarMudanca'
import type { FichaDoContrato } from './termos'

/**
 * Today is passed in as an argument, so the results do not depend on the clock and 2026-06-11 is
 * always a future date.
 */
const HOJE = '2026-06-10'
const DISSIDIO = {
  aPartirDe: '2026-05-20',
  dtEf: '2026-03-01',
  muda: { salarioCentavos: 3000 },
  antes: { salarioCentavos: 2000 },
  motivo: 'dissidio',
  em: '',
}
/**
 * The record's salary equals the `muda` of its latest change; a differing pair would make the
 * comparisons below mean something else.
 */
const ANA = { admissao: '2025-01-10', cargo: 'Vigia', salarioCentavos: 3000, vigenciasContratuais: [DISSIDIO] }

/**
 * The defaults form an acceptable raise to 4000 dated today. The spaces around the name are there
 * to check that it is trimmed.
 */
const registrar = (pedido: Partial<PedidoDeMudanca>, ficha: FichaDoContrato = ANA) =>
  registrarMudancaDeContrato(
    ficha,
    { motivo: 'lei', aPartirDe: HOJE, novo: { salarioCentavos: 4000 }, ...pedido },
    { por: 'u', porNome: ' Rosa ', em: 'agora' },
    HOJE,
  )

// 'toString' exists on every plain object by inheritance, so that row fails if a reason is
// accepted through an ordinary property lookup. The row with 3000 and ' Vigia ' normalizes to the
// current values, hence "Nada mudou". In the last row no retroactive date is given, yet the
// promotion would inherit 2026-03-01 from the raise of the same day.
test.each<[Partial<PedidoDeMudanca>, string]>([
  [{ motivo: 'toString' }, 'Escolha o motivo'],
  [{ motivo: 'outro', motivoTexto: ' a ' }, 'Escreva o motivo'],
  [{ dtEf: '2026-02-30' }, 'não é uma data que exista'],
  [{ novo: { salarioCentavos: 0 } }, 'O salário novo tem de ser'],
  [{ novo: { salarioCentavos: 3000, cargo: ' Vigia ' } }, 'Nada mudou'],
  [{ aPartirDe: '2026-06-11' }, 'de hoje para trás'],
  [{ aPartirDe: '2025-01-10' }, 'No dia da admissão (10/01/2025)'],
  [{ aPartirDe: '2026-05-19' }, 'Já há mudança registrada a partir de 20/05/2026'],
  [{ dtEf: '2026-06-01', novo: { cargo: 'Líder' } }, 'só vale para mudança de SALÁRIO'],
  [{ dtEf: '2026-06-01', motivo: 'promocao' }, 'só para reajuste por lei'],
  [{ dtEf: HOJE }, 'tem de ser ANTES'],
  [{ dtEf: '2025-01-10' }, 'não pode ir até a admissão'],
  [{ dtEf: '2026-03-01' }, 'tem de ser depois de 01/03/2026, quando começou'],
  [{ motivo: 'promocao', aPartirDe: '2026-05-20' }, 'o salário novo também valeria desde lá'],
])('recusa %j', (pedido, erro) => expect(registrar(pedido)).toEqual({ ok: false, erro: expect.stringContaining(erro) }))

test('no mesmo dia as mudanças se juntam, guardam o valor de antes da primeira, e podem se anular', () => {
  const noDia = { aPartirDe: DISSIDIO.aPartirDe }
  // The merged change keeps 2000 as the earlier salary, not the 3000 that stood between the two
  // requests.
  expect(registrar({ ...noDia, novo: { salarioCentavos: 4000, cargo: 'Líder' } })).toMatchObject({
    lista: [
      {
        dtEf: '2026-03-01',
        muda: { salarioCentavos: 4000, cargo: 'Líder' },
        antes: { salarioCentavos: 2000, cargo: 'Vigia' },
        porNome: 'Rosa',
      },
    ],
  })
  // Only the job changes here, so the raise keeps its own reason and retroactive date.
  expect(registrar({ ...noDia, motivo: 'funcao', novo: { cargo: 'Líder' } })).toMatchObject({
    vigencia: { motivo: 'dissidio', dtEf: '2026-03-01', muda: { salarioCentavos: 3000, cargo: 'Líder' } },
  })
  // An empty string removes the retroactive date, whereas leaving dtEf out would have kept
  // 2026-03-01.
  expect(registrar({ ...noDia, dtEf: '' })).toMatchObject({ vigencia: { dtEf: null } })
  // Returning to 2000 cancels the day's only change, so the list ends up empty.
  expect(registrar({ ...noDia, novo: { salarioCentavos: 2000 } })).toEqual({ ok: true, lista: [], vigencia: null })
})

test('o reajuste retroativo do dia de uma promoção não a leva para trás com ele', () => {
  const promovida = { ...ANA, vigenciasContratuais: [{ ...DISSIDIO, dtEf: null, motivo: 'promocao' }] }
  const reajuste = { motivo: 'dissidio', aPartirDe: DISSIDIO.aPartirDe }
  // One merged change has one retroactive date, so accepting this would backdate the promotion's
  // salary as well.
  expect(registrar({ ...reajuste, dtEf: '2026-03-01' }, promovida)).toEqual({
    ok: false,
    erro: expect.stringContaining('também valeria desde 01/03/2026'),
  })
  expect(registrar(reajuste, promovida)).toMatchObject({ vigencia: { dtEf: null, muda: { salarioCentavos: 4000 } } })
})

test('a última mudança troca de data, mas não cai em cima da anterior', () => {
  const promocao = { aPartirDe: HOJE, muda: { cargo: 'Líder' }, antes: { cargo: 'Vigia' }, motivo: 'promocao', em: '' }
  const ficha = { ...ANA, vigenciasContratuais: [DISSIDIO, promocao] }
  // The day after the previous change is the earliest date allowed; the same day is refused just
  // below.
  expect(trocarDataDaMudanca(ficha, '2026-05-21', '', HOJE)).toMatchObject({
    lista: [DISSIDIO, { aPartirDe: '2026-05-21' }],
  })
  expect(trocarDataDaMudanca(ficha, '2026-05-20', '', HOJE)).toMatchObject({
    erro: 'Já há outra mudança em 20/05/2026.',
  })
})

test('ao trocar a data do reajuste da convenção, o efeito que ele já tinha fica, também o do dia da admissão ou do aumento anterior', () => {
  const doMinimo = { ...DISSIDIO, aPartirDe: '2026-01-01', dtEf: null, motivo: 'lei' }
  // Passes back the same dtEf the change already has, which is what lets it rest exactly on the
  // admission day or on the start of the previous raise.
  const trocar = (admissao: string, dtEf: string, anteriores: (typeof doMinimo)[] = []) =>
    trocarDataDaMudanca(
      { ...ANA, admissao, vigenciasContratuais: [...anteriores, { ...DISSIDIO, dtEf }] },
      '2026-05-19',
      dtEf,
      HOJE,
    )
  expect(trocar('2026-02-10', '2026-02-10')).toMatchObject({
    vigencia: { aPartirDe: '2026-05-19', dtEf: '2026-02-10' },
  })
  expect(trocar('2025-01-10', '2026-01-01', [doMinimo])).toMatchObject({ vigencia: { dtEf: '2026-01-01' } })
})

test('corrigir troca só o valor registrado, e não serve para desfazer nem com o S-2206 a caminho', () => {
  expect(corrigirMudancaDeContrato(ANA, { salarioCentavos: 3100 })).toMatchObject({
    lista: [{ ...DISSIDIO, muda: { salarioCentavos: 3100 } }],
  })
  // Guards against the correction writing into the change object that the caller still holds.
  expect(DISSIDIO.muda.salarioCentavos).toBe(3000)
  // ANA has no dated job change, so the correction succeeds without a list to store.
  expect(corrigirMudancaDeContrato(ANA, { cargo: 'Líder' })).toMatchObject({ ok: true, lista: null })
  // The job always differs too, so these calls show how an undated field combines with the
  // salary's outcome.
  const explicar = (salarioCentavos: number, situacao: 'aceito' | 'na_fila') =>
    explicarCorrecao(ANA, diferencasDoContrato(ANA, { salarioCentavos, cargo: 'Líder' }), { '2026-05-20': situacao })
  // The salary's refusal is the only sentence, although the job alone could be corrected.
  expect(explicar(2000, 'aceito')).toEqual([expect.stringContaining('é desfazer aquela mudança')])
  expect(explicar(3100, 'na_fila')).toEqual([expect.stringContaining('está a caminho do governo')])
  expect(explicar(3100, 'aceito')).toEqual([
    expect.stringMatching(/^Cargo: não nasce mudança com data/),
    expect.stringContaining('(R$ 30,00 → R$ 31,00). Vale de 01/03/2026 em diante; antes disso continua R$ 20,00.'),
  ])
})
