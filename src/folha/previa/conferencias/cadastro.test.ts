/*
 * Runs the whole check-up on a small in-memory collection to pin down who is reported as having no
 * company.
 */
import { expect, test } from 'vitest'
import { calcularMesDeUmaVez } from '../../calculo/calcularMes'
import { contextoDoAcervo } from '../../calculo/contextoDoAcervo'
import { checkupDoMes } from '../checkupDoMes'

test('sem empresa na ficha, só se diz de quem alguma folha deste mês pagaria', async () => {
  const pessoa = (nome: string, admissao: string, resto = {}) => ({ id: nome, nome, admissao, ...resto })
  const colecoes: Record<string, object[]> = {
    empresas: [
      { id: 'e1', nome: 'Guarda' },
      { id: 'e2', nome: 'Limpeza' },
    ],
    funcionarios: [
      pessoa('Ana', '2026-12-31'),
      pessoa('Bia', '2027-01-04'),
      pessoa('Caio', '2026-12-10', { status: 'Desligado', desligamentoEm: '2026-12-09' }),
    ],
  }
  // Collections not listed above read as empty.
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-12', empresaId: 'e1', hoje: '2027-01-02' })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  // Ana starts on the last day of December and still counts. Bia starts in January, and Caio's
  // exit precedes his admission, so neither is reported.
  expect(achados.find(({ chave }) => chave === 'sem-empresa')?.casos).toEqual(['Ana'])
})
