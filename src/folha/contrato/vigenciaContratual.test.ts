/*
 * Checks which salary and role a record had on a given day, around the edges of two contract
 * changes.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { fichaNaData } from './vigenciaContratual'

/**
 * The newest change comes first. It applies from May but is due since 1 March, and the older one
 * kept only the previous role, hence the undefined salary before it.
 */
const ANA: Funcionario = {
  id: 'ana',
  nome: 'Ana',
  cargo: 'Líder',
  salarioCentavos: 3100,
  vigenciasContratuais: [
    { aPartirDe: '2026-05-20', dtEf: '2026-03-01', muda: { salarioCentavos: 3000 }, antes: { salarioCentavos: 2000 } },
    { aPartirDe: '2025-02-10', muda: { salarioCentavos: 2000, cargo: 'Líder' }, antes: { cargo: 'Vigia' } },
  ].map(mudanca => ({ ...mudanca, motivo: 'outro', em: '' })),
}

test.each([
  ['antes da primeira mudança, que não guardou o salário', '2025-02-09', undefined, 'Vigia'],
  ['entre as duas', '2026-02-28', 2000, 'Líder'],
  ['desde quando o aumento é devido, com o que a ficha diz hoje', '2026-03-01', 3100, 'Líder'],
])('o contrato %s', (_, dia, salarioCentavos, cargo) =>
  expect(fichaNaData(ANA, dia)).toMatchObject({ salarioCentavos, cargo, vigenciasContratuais: [] }),
)
