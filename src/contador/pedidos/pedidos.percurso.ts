/*
 * Walks one request from the finance user's form to a published value, an invoice that follows it
 * and the undoing that restores it. Two browser pages stay open side by side, fabio for the client
 * and rita for the accountant, and they wait for what the other has just done. Direct server calls
 * stand in for the screens in the base publication and the administrator's approvals, and database
 * reads confirm the effect on the contract. Later steps build on earlier ones, so the order
 * matters.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { itensDeRetencao } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { abrirClienteProprio, abrirComoContador, nuvemDoContador, SUL } from '../paraPercursos'
import { ligarACentral, vincularContador } from '../paraTestes'

const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()
const INSS = 'O tomador retém INSS'

percurso(
  'o pedido do financeiro vira publicação, a fatura a segue, e desfazer traz o valor de volta',
  async ({ servidor, abrir, nuvemDe }) => {
    const { meios } = servidor
    const { orgId, raiz, ...equipe } = await abrirClienteProprio(servidor)
    const contrato = `${raiz}/contratos/k`
    await meios.banco.gravar(`${raiz}/clientes/c`, { nome: 'Hospital Aurora' })
    await meios.banco.gravar(contrato, {
      numero: 'CT-1',
      clienteId: 'c',
      empresaId: SUL,
      status: 'Ativo',
      diaVencimento: 10,
      valorMensalCentavos: 10_000_00,
      vigenciaInicio: '2020-01-01',
    })
    await ligarACentral(meios, orgId)
    const conta = await vincularContador(meios, orgId, { empresas: [SUL] })
    const [doContador, doAdmin] = [
      await nuvemDoContador({ servidor, nuvemDe }, conta, orgId),
      await nuvemDe(equipe.admin),
    ]
    const chamar = (nuvem: typeof doAdmin, nome: string, pedido: object) =>
      noServidor(nome, { nuvem })({ orgId, ...pedido } as never) as Promise<{ loteId: string }>
    const aprovar = (loteId: string) => chamar(doAdmin, 'contabilDecidirLote', { loteId, decisao: 'aprovar' })
    // A base publication is imported, published and approved before any request exists, so the
    // later change starts from published values.
    const base = await chamar(doContador, 'contabilRascunho', { acao: 'importar', empresaId: SUL })
    await chamar(doContador, 'contabilPublicar', base)
    await aprovar(base.loteId)

    const fabio = await abrir(equipe.financeiro, '/app/contratos')
    await botao(fabio, 'Solicitar ajuste ao contador').click()
    await escolher(fabio, 'Empresa (CNPJ)', 'Sul Vigilância Ltda')
    await escolher(fabio, 'Qual informação', INSS)
    await fabio.getByLabel('Qual valor você acha').fill('Sim')
    // Company, key and value are filled but the reason is blank, so validation still fails.
    await expect(botao(fabio, 'Enviar ao contador')).toBeDisabled()
    await fabio.getByLabel('Por quê').fill('O cliente avisou que vai reter.')
    await botao(fabio, 'Enviar ao contador').click()
    await expect(fabio.getByText('Pedido enviado.')).toBeVisible()
    await botao(fabio, 'Fechar').click()
    // This window stays open for the rest of the walk; the question, and later “Resolvida”, must
    // show up in it without a reload.
    await botao(fabio, 'Meus pedidos').click()

    // Opened filtered to the accountant's turn: after “Perguntar” the request no longer fits the
    // filter, yet its page must stay so that rita can see the answer.
    const rita = await abrirComoContador({ servidor, abrir }, conta, orgId, '/contador/solicitacoes?vez=contador')
    await botao(rita, `Abrir o pedido ${INSS}`).click()
    await rita.getByLabel('Sua resposta').fill('De qual contrato?')
    await botao(rita, 'Perguntar').click()
    await expect(fabio.getByText('De qual contrato?')).toBeVisible()
    await fabio.getByLabel('Sua resposta ao contador').fill('Do CT-1.')
    await botao(fabio, 'Responder ao contador').click()
    await expect(rita.getByText('Do CT-1.')).toBeVisible()
    await botao(rita, 'Aceitar e abrir rascunho').click()
    await rita.getByRole('link', { name: 'Abrir o rascunho' }).click()
    await rita.locator('p', { hasText: 'Acrescentar de:' }).getByRole('link', { name: 'Contratos' }).click()
    await rita.getByRole('button', { name: /^Informar exceção do contrato/ }).click()
    await escolher(rita, 'Informação', INSS)
    await escolher(rita, 'Valor', 'Sim')
    await rita.getByLabel(/^Justificativa/).fill('Cessão de mão de obra: o tomador retém.')
    await botao(rita, 'Guardar no rascunho').click()
    await expect(rita.getByText('guardado no rascunho.')).toBeVisible()
    await rita.getByRole('link', { name: 'Conferir e publicar' }).click()
    await botao(rita, 'Publicar').click()
    await expect(fabio.getByText('Resolvida', { exact: true })).toBeVisible()

    // Polled so that the contract may change some time after the window says “Resolvida”.
    await expect.poll(() => meios.banco.ler(contrato)).toMatchObject({ retencoes: { inssRetido: true } })
    await chamar(doAdmin, 'faturarContratosAgora', {})
    const [fatura] = (await meios.banco.buscar(`${raiz}/faturas`)) as unknown as Fatura[]
    // 1_100_00 cents is 11% of the contract's 10_000_00, that is R$ 1.100,00 out of R$ 10.000,00.
    expect(itensDeRetencao(fatura!)).toMatchObject([{ centavos: 1_100_00 }])

    await botao(rita, 'Desfazer esta publicação').click()
    await rita.getByLabel('Por que desfazer').fill('O cliente voltou atrás no aviso.')
    await botao(rita, 'Pedir para desfazer').click()
    await expect(rita.getByText('O pedido de desfazer espera o administrador')).toBeVisible()
    // Undoing creates a lote of its own, found by its origem, and the administrator approves it
    // before the contract is read again.
    const [desfazer] = await meios.banco.buscar(`${raiz}/contabil_lotes`, { filtros: [['origem', '==', 'desfazer']] })
    await aprovar(desfazer!.id)
    // The flag must come back as an explicit false; a missing field would fail the match.
    await expect.poll(() => meios.banco.ler(contrato)).toMatchObject({ retencoes: { inssRetido: false } })
  },
)
