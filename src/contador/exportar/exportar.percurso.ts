/*
 * Walks an accountant through the whole export in the browser: a refusal for lack of an account,
 * publishing that account, a first lot, a second one with only the differences, and a run with
 * nothing new. Documents are written and changed straight in the database between the steps, and
 * the page is expected to follow. The steps build on one another, so their order matters: the
 * second lot's counts depend on the first, and the last step alters lot 1 once its download has
 * been checked.
 */
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { abrirClienteProprio, abrirComoContador, SUL as empresaId } from '../paraPercursos'
import { ligarACentral, vincularContador } from '../paraTestes'
import { deParaPublicado } from './paraTestes'

percurso(
  'com o de-para, o lote sai conferido e fechando; o seguinte só corrige e estorna',
  async ({ servidor, abrir }) => {
    const { meios } = servidor
    const { orgId, raiz } = await abrirClienteProprio(servidor)
    // The month comes from the server's clock in the local time zone, so the seeded documents fall
    // in the month before the server's current one.
    const competencia = mesAnterior(diaNoFuso(new Date(servidor.agora())).slice(0, 7))
    const despesa = { empresaId, status: 'Pendente', categoriaId: 'des-aluguel', dataCompetencia: `${competencia}-10` }
    for (const id of ['sala', 'loja'])
      await meios.banco.gravar(`${raiz}/despesas/${id}`, { ...despesa, valorCentavos: 800_00 })
    await meios.banco.gravar(`${raiz}/faturas/f`, {
      empresaId,
      competencia,
      status: 'Emitida',
      valorCentavos: 1_000_00,
      retencoes: { brutoCentavos: 1_000_00, totalRetidoCentavos: 110_00 },
    })
    await ligarACentral(meios, orgId, { sequencia: 1 })
    const conta = await vincularContador(meios, orgId, { empresas: [empresaId] })
    // des-aluguel is left out on purpose: the first attempt has to stop and name the rent account
    // as missing.
    for (const categoria of ['clientes', 'tributos_retidos', 'fornecedores', 'rec-contrato'])
      await meios.banco.gravar(
        `${raiz}/contabil_valores/${categoria}`,
        deParaPublicado(conta.uid, empresaId, categoria, categoria),
      )

    const rita = await abrirComoContador({ servidor, abrir }, conta, orgId, '/contador/exportacoes')
    const irPara = (name: string) => rita.getByRole('link', { name }).first().click()
    const gerar = () => rita.getByRole('button', { name: /^Gerar lote/ }).click()
    const lote = (numero: number) => rita.getByRole('listitem').filter({ hasText: `Lote nº ${numero}` })
    await gerar()
    await expect(rita.getByText('a conta do escritório de: Aluguel e condomínio.')).toBeVisible()
    await irPara('Plano de contas')
    await rita.getByRole('button', { name: 'Informar a conta de Aluguel e condomínio' }).click()
    await rita.getByLabel('Conta no plano do escritório').fill('4.1.01.007')
    await rita.getByRole('combobox', { name: 'Natureza da conta' }).click()
    await rita.getByRole('option', { name: 'Contas de resultado' }).click()
    await rita.getByLabel('Código do plano referencial').fill('3.01.01.07.01')
    await rita.getByLabel(/^Justificativa/).fill('Conta do plano do escritório.')
    await rita.getByRole('button', { name: 'Guardar no rascunho', exact: true }).click()
    await rita.getByRole('link', { name: /publicar/i }).click()
    await rita.getByRole('button', { name: 'Publicar', exact: true }).click()
    await expect(rita.getByText('Publicado.', { exact: true })).toBeVisible()

    await irPara('Exportações')
    await gerar()
    await expect(lote(1)).toContainText('3 novos · 0 corrigidos · 0 estornados · 3 lançamentos no arquivo')
    // The wait starts before the click, otherwise a quick download could fire its event before
    // anyone listens.
    const baixando = rita.waitForEvent('download')
    await lote(1).getByRole('button', { name: 'Arquivo neutro (.txt)' }).click()
    // The hash is recomputed from the downloaded bytes, which proves that the file itself, and not
    // just the text in the page, matches what the lot shows.
    const bytes = await readFile(await (await baixando).path())
    await expect(lote(1)).toContainText(`${createHash('sha256').update(bytes).digest('hex')} — conferido`)
    // Only amounts followed by D or C are matched, so the I200 total, which is followed by N,
    // isn't counted twice. The pattern takes whole reais, which all the seeded amounts are.
    const soma = (dc: string) =>
      [...String(bytes).matchAll(new RegExp(`\\|(\\d+),00\\|${dc}\\|`, 'g'))].reduce(
        (total, [, reais]) => total + Number(reais),
        0,
      )
    // Debits are 800 + 800 for the expenses and 890 + 110 for the invoice; credits are 800 + 800 +
    // 1,000.
    expect([soma('D'), soma('C')]).toEqual([2_600, 2_600])

    // The changed expense produces a reversal and a new entry, the cancelled one just a reversal:
    // three entries in lot 2, and none for the untouched invoice.
    await meios.banco.atualizar(`${raiz}/despesas/sala`, { valorCentavos: 900_00 })
    await meios.banco.atualizar(`${raiz}/despesas/loja`, { status: 'Cancelada' })
    await irPara('Painel')
    await expect(rita.getByText('1 divergência aberta para analisar')).toBeVisible()
    await irPara('Fechamento do mês')
    await expect(rita.getByText('1 em aberto')).toBeVisible()
    await irPara('Exportações')
    await gerar()
    await expect(lote(2)).toContainText('0 novos · 1 corrigido · 1 estornado · 3 lançamentos no arquivo')
    await gerar()
    await expect(rita.getByText('Nada de novo para exportar')).toBeVisible()

    // The CNPJ is part of the neutral text's first record, so changing it in the stored header
    // alters the rebuilt text while the stored hash stays the same.
    await meios.banco.atualizar(`${raiz}/contabil_exportacoes/${empresaId}__1`, { 'cabecalho.cnpj': '1' })
    await expect(lote(1)).toContainText('não confere com o texto')
    await expect(lote(1).getByRole('button', { name: 'CSV' })).toBeDisabled()
  },
)
