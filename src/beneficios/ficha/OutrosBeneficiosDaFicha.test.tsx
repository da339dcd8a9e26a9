// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { OutrosBeneficiosDaFicha } from './OutrosBeneficiosDaFicha'

vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ user: { uid: 'u' } }) }))
afterEach(cleanup)

const CESTA = {
  id: 'cesta',
  tipo: 'cesta',
  nome: 'Cesta',
  desde: '2025-01',
  valorCentavos: 100_00,
  desconto: { modo: 'pct', pct: 10 },
}

const DE_ANTES = { beneficioId: 'cesta', tipo: 'cesta', de: '2025-01', ate: '2026-02', autorizadoEm: '2025-01-10' }
const EM_VIGOR = { ...DE_ANTES, ate: null }

test.each([
  ['é outra, de quem foi readmitido', DE_ANTES, '', [DE_ANTES, { de: '2026-03', ate: null }]],
  ['corrige-se na que vale', EM_VIGOR, '10/01/2025', [{ de: '2025-01', ate: null }]],
])('a autorização do desconto da cesta %s', (_, guardada, lida, ficam) => {
  const mudar = vi.fn()
  const ficha = {
    form: { admissao: '2026-04-01', perfilBeneficioId: 'p', outrosBeneficios: [guardada] },
    mudar,
    pode: { editar: true },
    parametros: { perfis: [{ id: 'p', nome: 'P', outros: [CESTA] }] },
  } as unknown as FichaAberta
  render(<OutrosBeneficiosDaFicha ficha={ficha} />)
  const campo = screen.getByLabelText<HTMLInputElement>('Desconto autorizado em')
  expect(campo.value).toBe(lida)
  fireEvent.change(campo, { target: { value: '02/04/2026' } })
  fireEvent.blur(campo)
  const autorizada = expect.objectContaining({ ...ficam.at(-1), autorizadoEm: '2026-04-02' })
  expect(mudar).toHaveBeenCalledWith({ outrosBeneficios: ficam.with(-1, autorizada) })
})
