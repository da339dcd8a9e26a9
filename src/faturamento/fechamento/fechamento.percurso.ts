/*
 * Walks one invoice through a credit note request, its approval, the closing of its month and the
 * final receipt, with two people in two browser sessions. The steps depend on each other: the
 * request must exist before it is approved, the month is closed after the note is posted, and the
 * last receipt pays exactly what the note left over. Along the way it tries direct database writes
 * and server calls that must be refused.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import type { Fatura } from '../tipos'

type Acao = typeof import('../servidor/acaoDaFatura.funcao')

percurso.use({ agora: '2026-11-30 18:00' })

const faturaId = 'em-aberto'
/**
 * The request id is derived from the invoice id, so the test can address the request made on
 * screen without reading its id back.
 */
const pedidoId = `nota-de-credito__${faturaId}`
const SEM_DIREITO = { code: 'permission-denied' }

percurso('a nota de crédito espera outra pessoa, e o mês fechado só recebe', async ({ abrir, servidor, nuvemDe }) => {
  const { banco } = servidor.meios
  const ler = async () => (await banco.ler<Fatura>(`${RAIZ}/faturas/${faturaId}`))!
  await banco.gravar(`${RAIZ}/faturas/${faturaId}`, {
    numero: '9001',
    status: 'Emitida',
    clienteId: 'cliente-03',
    empresaId: VIGILANCIA,
    valorCentavos: 40_000_00,
    competencia: '2026-09',
    dataEmissao: '2026-10-01',
    dataVencimento: '2026-10-20',
  })
  const devido = saldoDaFatura(await ler())
  const financeiro = await abrir('financeiro', `/app/faturamento-faturas?fatura=${faturaId}`)
  await financeiro.getByRole('dialog').getByRole('button', { name: 'Nota de crédito' }).click()
  // The field is filled in centavos: 150000 is the same amount as the 1500_00 used below.
  await financeiro.getByLabel('Valor do abatimento').fill('150000')
  await financeiro.getByLabel('Descrição').last().fill('Três noites sem ronda')
  await financeiro.getByRole('button', { name: 'Pedir aprovação' }).click()
  await financeiro.getByText('Pedido enviado — a nota só é lançada').waitFor()

  const nuvem = await nuvemDe('financeiro')
  const agir = noServidor<Acao>('acaoDaFatura', { nuvem })
  const mudar = (caminho: string, campos: Record<string, string | number>) =>
    atualizarDocumento(documentoPorCaminho(nuvem.banco, `${RAIZ}/${caminho}`), campos)
  // The requester tries two ways round the second person: executing the request through the server
  // function, then marking it approved directly in the database. The unchanged balance afterwards
  // shows that neither had an effect.
  await expect(agir({ acao: 'executar-pedido', faturaId, pedidoId, valorVistoCentavos: 1500_00 })).rejects.toThrow(
    'Ninguém aprova o próprio pedido.',
  )
  await expect(mudar(`faturamento_aprovacoes/${pedidoId}`, { status: 'aprovado' })).rejects.toMatchObject(SEM_DIREITO)
  expect(saldoDaFatura(await ler())).toBe(devido)

  const admin = await abrir('admin', '/app/fechamento-faturamento')
  const tocar = (name: string) => admin.getByRole('button', { name, exact: true }).click()
  const pedido = admin.getByRole('listitem').filter({ hasText: 'Três noites sem ronda' })
  await pedido.getByRole('button', { name: 'Aprovar' }).click()
  await tocar('Aprovar e executar')
  await admin.getByText('Nota de crédito lançada (aprovada por você).').waitFor()

  await tocar('Fechar 09/2026')
  // The first click closes nothing, because the month has pendencies and no justification was
  // written. Once the text is filled in, the same button leads to the confirmation.
  await admin.getByText('para fechar assim, escreva por quê').first().waitFor()
  await admin.getByLabel('Por que fechar com pendências').fill('O que falta sai como adicional em novembro')
  await tocar('Fechar 09/2026')
  await tocar('Fechar o mês')
  await expect(admin.getByRole('list', { name: 'Trilha dos meses' })).toContainText('sai como adicional em novembro')

  const motivo = 'Valor combinado por telefone'
  // The closed month holds on both paths: the database denies the direct write, and the server
  // function answers with the name of the lock.
  await expect(mudar(`faturas/${faturaId}`, { valorCentavos: 1 })).rejects.toMatchObject(SEM_DIREITO)
  await expect(agir({ acao: 'editar', faturaId, campos: { valorCentavos: 1 }, motivo })).rejects.toThrow(
    '09/2026 do FATURAMENTO está FECHADA',
  )
  // What was owed before the note, less the 150000 centavos credited. Receiving stays allowed in a
  // closed month, and paying this exact balance is what turns the status to Paga.
  const saldo = devido - 1500_00
  await agir({
    acao: 'receber',
    faturaId,
    chave: 'pix-de-novembro',
    em: '2026-11-30',
    valorCentavos: saldo,
    saldoVistoCentavos: saldo,
  })
  expect((await ler()).status).toBe('Paga')
})
