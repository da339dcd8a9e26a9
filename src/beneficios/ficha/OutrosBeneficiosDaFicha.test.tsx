// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { hoje } from '@/data/calendario/fuso'
import { OutrosBeneficiosDaFicha } from './OutrosBeneficiosDaFicha'

// Vitest hoists this call above the imports, so the component already loads with the fixed user
// and needs no session provider.
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ user: { uid: 'u' } }) }))
afterEach(cleanup)

/**
 * Has no porAdesao, so what the person edits is the authorisation of the 10% discount and not a
 * decision to join.
 */
const CESTA = {
  id: 'cesta',
  tipo: 'cesta',
  nome: 'Cesta',
  desde: '2025-01',
  valorCentavos: 100_00,
  desconto: { modo: 'pct', pct: 10 },
}

/**
 * Ends in 2026-02, before the admission of 2026-04 that abrir puts on the form, as for someone who
 * left and came back.
 */
const DE_ANTES = { beneficioId: 'cesta', tipo: 'cesta', de: '2025-01', ate: '2026-02', autorizadoEm: '2025-01-10' }
const EM_VIGOR = { ...DE_ANTES, ate: null }

/**
 * guardados is what the record has saved and outrosBeneficios what the form now holds; the test of
 * a removed adhesion depends on the two differing. beneficio is the only one in the person's
 * profile.
 */
function abrir(mudar: FichaAberta['mudar'], outrosBeneficios: object[], beneficio: object, guardados: object[] = []) {
  const ficha = {
    guardada: { outrosBeneficios: guardados },
    form: { admissao: '2026-04-01', perfilBeneficioId: 'p', outrosBeneficios },
    mudar,
    pode: { editar: true },
    parametros: { perfis: [{ id: 'p', nome: 'P', outros: [beneficio] }] },
  } as unknown as FichaAberta
  render(<OutrosBeneficiosDaFicha ficha={ficha} />)
}

// An ended row is history: it stays as it was, and the new authorisation opens a row in the
// following month, 2026-02 leading to 2026-03. A row still open is corrected in place and keeps
// its start of 2025-01.
test.each([
  ['é outra, de quem foi readmitido', DE_ANTES, '', [DE_ANTES, { de: '2026-03', ate: null }]],
  ['corrige-se na que vale', EM_VIGOR, '10/01/2025', [{ de: '2025-01', ate: null }]],
])('a autorização do desconto da cesta %s', (_, guardada, lida, ficam) => {
  const mudar = vi.fn()
  abrir(mudar, [guardada], CESTA)
  const campo = screen.getByLabelText<HTMLInputElement>('Desconto autorizado em')
  expect(campo.value).toBe(lida)
  fireEvent.change(campo, { target: { value: '02/04/2026' } })
  fireEvent.blur(campo)
  // Only the last row is matched loosely; the earlier ones must be equal in full. with returns a
  // copy, so the table's own array is not altered.
  const autorizada = expect.objectContaining({ ...ficam.at(-1), autorizadoEm: '2026-04-02' })
  expect(mudar).toHaveBeenCalledWith({ outrosBeneficios: ficam.with(-1, autorizada) })
})

/**
 * Joined by choice and with no discount, so these tests deal with adhesions alone and not with
 * authorisation dates.
 */
const PLANO = { ...CESTA, id: 'plano', tipo: 'saude', nome: 'Plano', porAdesao: true, desconto: { modo: 'nenhum' } }
const adesao = (de: string, ate: string | null = null) => ({ beneficioId: 'plano', tipo: 'saude', de, ate })

test('quem já aderiu para um mês por vir passa a aderir deste, e não fica com duas adesões', () => {
  const mudar = vi.fn()
  // 2099-02 is still to come whenever the test runs. It must be replaced by the current month,
  // while the adhesion that ended in 2025 is kept.
  abrir(mudar, [adesao('2025-01', '2025-03'), adesao('2099-02')], PLANO)
  fireEvent.click(screen.getByRole('button', { name: 'Aderir' }))
  const deAgora = expect.objectContaining({ beneficioId: 'plano', de: hoje().slice(0, 7), ate: null })
  expect(mudar).toHaveBeenCalledWith({ outrosBeneficios: [adesao('2025-01', '2025-03'), deAgora] })
})

test('de duas adesões que valem ao mesmo tempo, cada uma se pode tirar', () => {
  const mudar = vi.fn()
  abrir(mudar, [adesao('2026-04'), adesao('2026-06'), adesao('2025-01', '2025-03')], PLANO)
  expect(screen.getByText('Plano desde 04/2026')).toBeTruthy()
  // The second button removes the form's first row, 2026-04, so the buttons do not follow the
  // order of the array.
  fireEvent.click(screen.getAllByRole('button', { name: 'Remover adesão' })[1]!)
  expect(mudar).toHaveBeenCalledWith({ outrosBeneficios: [adesao('2026-06'), adesao('2025-01', '2025-03')] })
})

test('a adesão que se remove, já com meses descontados, diz que nada se devolve, e pode repor-se', () => {
  const mudar = vi.fn()
  const daCesta = { ...adesao('2025-01'), beneficioId: 'cesta' }
  // Both started in the past, one ended and one open, and both are gone from the form. Repor
  // brings the two back after the form's own rows, but not the saved one for 2099-02.
  const doPlano = [adesao('2025-01', '2025-03'), adesao('2025-06')]
  abrir(mudar, [daCesta], PLANO, [...doPlano, daCesta, adesao('2099-02')])
  // The cesta is both saved and on the form, so it must raise no notice: the list has to hold the
  // Plano one and nothing else.
  expect(screen.getAllByText(/não se devolve/).map(({ textContent }) => textContent)).toEqual([
    expect.stringMatching(/^Plano: sem a adesão/),
  ])
  fireEvent.click(screen.getByRole('button', { name: 'Repor a adesão' }))
  expect(mudar).toHaveBeenCalledWith({ outrosBeneficios: [daCesta, ...doPlano] })
})
