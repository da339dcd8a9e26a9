/*
 * Checks what the plan says about each line to bill: whether it goes out, why it stays, and what
 * enters the sums. The context has no contracts and a single issued invoice of 100,000 for
 * February, which is what the March lines are compared with. The last test covers the client's
 * deadline on its own.
 */
import { expect, test } from 'vitest'
import { AUDITORIA_PADRAO } from '../emitir/configDaAuditoria'
import { prazoDoCliente } from './janelasDoAFaturar'
import { fatura, linha } from './paraTestes'
import { planoDeEmissao } from './planoDeEmissao'

const contexto = { contratos: [], encerramentos: [], medicoes: [], faturas: [fatura('anterior')] }

test('cada linha que fica diz por quê, e só as que saem entram na soma', () => {
  const itens = [
    linha('evento', { origem: 'evento', motivos: ['a casa ainda não assinou o termo'] }),
    linha('evento pronto', { origem: 'evento' }),
    linha('bloqueada', { situacao: 'bloqueado', motivos: ['sem empresa', 'a alíquota é a de Niterói/RJ.'] }),
    linha('fechada', { competencia: '2026-01' }),
    linha('sem-corpo', { origem: 'medicao', medicaoId: 'm' }),
    linha('prevista', { faturaPrevistaId: 'p' }),
    linha('maior', { brutoCentavos: 120_000 }),
  ]
  // Closing up to January is what holds back the line fechada.
  const plano = planoDeEmissao(itens, { ...contexto, fechadoAte: '2026-01' })
  // The two that go out add 100,000 + 120,000. The three blocked are the one without a company,
  // the closed month and the measurement that is not in the context.
  expect(plano).toMatchObject({
    emitiveis: 2,
    brutoCentavos: 220_000,
    comAlerta: 1,
    ficam: { total: 5, eventos: 2, eventosSemTermo: 1, bloqueadas: 3 },
  })
  expect(plano.linhas.slice(5).map(({ acao }) => acao)).toEqual(['emitir-prevista', 'criar-e-emitir'])
  expect(plano.linhas[2]?.oQueFaz).toBe('Não sai: sem empresa; a alíquota é a de Niterói/RJ.')
  expect(plano.linhas[3]?.oQueFaz).toContain('01/2026 está FECHADA')
  expect(plano.linhas[6]?.alertas[0]).toContain('valor maior que o de 02/2026 em 20%')
})

test('a linha em triagem só sai depois de liberada', () => {
  const planejar = (...liberadas: string[]) =>
    planoDeEmissao([linha('dobro', { brutoCentavos: 200_000 })], {
      ...contexto,
      auditoria: AUDITORIA_PADRAO,
      liberadas: new Set(liberadas),
    })
  // A release applies to one key only, so releasing another line changes nothing.
  expect(planejar('outra')).toMatchObject({ emitiveis: 0, ficam: { triagem: 1, bloqueadas: 0 } })
  // A released line goes out but still counts as emTriagem.
  expect(planejar('dobro')).toMatchObject({ emitiveis: 1, emTriagem: 1, ficam: { total: 0 } })
})

// The same doubled amount gets a different reason when there is no earlier invoice to compare it
// with.
test.each([
  ['diferença em relação à última fatura', contexto.faturas],
  ['é a primeira fatura do contrato', []],
])('a linha em triagem diz por quê: %s', (motivo, faturas) => {
  const plano = planoDeEmissao([linha('k', { brutoCentavos: 200_000 })], {
    ...contexto,
    faturas,
    auditoria: AUDITORIA_PADRAO,
  })
  expect(plano.linhas[0]?.oQueFaz).toContain(motivo)
  expect(plano.ficam.triagem).toBe(1)
})

// The limit day itself is still within the window; it is lost only on the day after.
test.each([
  ['2026-03-31', 'Aguardando a data'],
  ['2026-04-06', ''],
  ['2026-04-10', 'Janela fechando'],
  ['2026-04-11', 'Perdeu a janela'],
])('o prazo do cliente, visto em %s', (hoje, janela) => {
  const item = linha('k', { envioAte: '2026-04-01', limiteDoCliente: '2026-04-10' })
  expect(prazoDoCliente(item, hoje)).toMatchObject({ texto: 'nota até 10/04/2026', janela })
})
