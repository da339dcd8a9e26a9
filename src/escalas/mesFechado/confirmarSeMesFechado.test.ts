/*
 * Seeds closed payrolls on a test server, then checks which month the confirmation asks about and
 * that the copy in meses_fechados leaves the amounts out. The writes are awaited at module level,
 * before the tests run, because the cases read what they leave behind.
 */
import { expect, test, vi } from 'vitest'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { confirmarSeMesFechado } from './confirmarSeMesFechado'
import type { QuemPaga } from './mesFechado'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
/**
 * An id without a company closes the month for all of them, while the __e1 suffix limits it to e1.
 * April is there as a reopened month, which must not raise a question.
 */
const FECHADAS = {
  '2026-03': {},
  '2026-04__e1': { reabertaEm: '2026-05-10T12:00:00.000Z' },
  '2026-05__e1': { liquidoCentavos: 1 },
}
for (const [id, resto] of Object.entries(FECHADAS))
  await servidor.banco.gravar(`orgs/alfa/folhas_fechadas/${id}`, { competencia: id.slice(0, 7), ...resto })

/**
 * Someone now in e3 who was in the given company up to May: 2026-05 is looked up under that
 * company and 2026-06 under e3.
 */
const veioDa = (empresaId: string) => ({
  empresaId: 'e3',
  empresasAnteriores: [{ transferenciaId: 't', empresaId, ate: '2026-05', ultimoDia: '2026-05-31' }],
})

test.each<[string, string[], QuemPaga | QuemPaga[], string | null]>([
  ['fechado para a empresa', ['2026-06-01', '2026-05-31'], 'e1', '05/2026'],
  ['fechado só para outra', ['2026-05-31'], 'e2', null],
  ['fechado para todas, e mais antigo', ['2026-05-02', '2026-03-10T08:00'], ['e2', 'e1'], '03/2026'],
  ['sem empresa', ['2026-05-31', '2026-03-10'], [], '03/2026'],
  ['reaberto', ['2026-04-10'], 'e1', null],
  ['da pessoa que estava na empresa que o fechou', ['2026-05-31', '2026-06-01'], [veioDa('e1')], '05/2026'],
  ['da que veio de outra', ['2026-05-31'], veioDa('e2'), null],
  ['sem datas', ['ontem', '2026-03'], null, null],
])('quem não lê a folha pergunta pelo mês %s', async (_, datas, empresas, perguntado) => {
  // The answer is a refusal, so the result is true exactly when no question was asked.
  const voltar = vi.fn(async (_: PedidoDeConfirmacao) => false)
  expect(await confirmarSeMesFechado(datas, empresas, voltar)).toBe(!perguntado)
  expect(voltar.mock.calls.map(([{ titulo }]) => titulo)).toEqual(
    perguntado ? [`A folha de ${perguntado} já está fechada`] : [],
  )
})

test('a cópia que todos leem não traz dinheiro', async () =>
  expect(await servidor.banco.ler('orgs/alfa/meses_fechados/2026-05__e1')).toEqual({
    id: '2026-05__e1',
    competencia: '2026-05',
  }))
