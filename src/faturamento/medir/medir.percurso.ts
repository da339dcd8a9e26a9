/*
 * Walks through measuring in a real browser against a local server. The first walk goes from an
 * uncounted measurement to closing, reopening, attestation, invoice and cancellation, with each
 * step relying on the state the one before it left. The second stores a measurement and a later
 * post directly, and checks that the page offers to add it.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import type { Contrato, Fatura } from '../tipos'
import type { Medicao } from './tipos'

const COM_PREVISTA = 'contrato-03'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'a medição conta os turnos, o cliente a atesta, a fatura substitui a prevista e, cancelada, a devolve',
  async ({ abrir, servidor, browser, nuvemDe, irPara }) => {
    const { banco, rotinas } = servidor.meios
    // The clock moves into December before the monthly routine runs, and the forecast invoice
    // looked up below is taken from what exists after it.
    await irPara('2026-12-01 09:00')
    await rotinas.rodar('faturarOMes', 'demonstracao')
    const doContrato = async <T>(colecao: string) =>
      (await banco.buscar(`${RAIZ}/${colecao}`, { filtros: [['contratoId', '==', COM_PREVISTA]] })) as T[]
    const contrato = (await banco.ler(`${RAIZ}/contratos/${COM_PREVISTA}`)) as Contrato
    // Its id has to be kept now: later the same invoice is looked up by id, when its status is no
    // longer Prevista.
    const prevista = (await doContrato<Fatura>('faturas')).find(({ status }) => status === 'Prevista')!

    const pagina = await abrir('financeiro', '/app/medicoes?medicao=nova')
    const clicar = (name: string) => pagina.getByRole('button', { name, exact: true }).click()
    await pagina.getByRole('combobox', { name: 'Contrato' }).click()
    await pagina.getByRole('option', { name: `${contrato.numero} · ` }).click()
    // Closing before counting has to be refused, since the new measurement still has pending
    // items.
    await clicar('Fechar a medição')
    await expect(pagina.getByText('Resolva as pendências antes de fechar a medição.')).toBeVisible()
    await clicar('Apurar da escala e do ponto')
    await expect(pagina.getByText(/Turnos cobertos sem dúvida \(\d+\)/)).toBeVisible()
    // Uma glosa alta o bastante para a auditoria segurar a fatura.
    await clicar('Adicionar indicador')
    // Ten points, with ten set as the number that gives the maximum, aim at the whole 20%
    // deduction.
    await pagina.getByLabel('Indicador', { exact: true }).fill('Uniforme')
    await pagina.getByLabel('Pontos no mês').fill('10')
    await pagina.getByLabel('Glosa máxima', { exact: true }).fill('20')
    await pagina.getByLabel('Pontos que dão a glosa máxima').fill('10')
    const assimMesmo = pagina.getByRole('button', { name: 'Fechar a medição assim mesmo' })
    const gerar = pagina.getByRole('button', { name: 'Gerar a fatura' })
    // The confirmation may or may not appear. isVisible answers at once without waiting, so the
    // line before it must first wait for either button.
    const fechar = async () => {
      await clicar('Fechar a medição')
      await expect(assimMesmo.or(gerar)).toBeVisible()
      if (await assimMesmo.isVisible()) await assimMesmo.click()
      await expect(gerar).toBeVisible()
    }
    await fechar()
    await expect(pagina.getByText('Medição fechada — os valores ficaram congelados.')).toBeVisible()
    // Closing a second time shows that reopening gives back an editable measurement, and leaves
    // one closed for the steps that follow.
    await clicar('Reabrir')
    await expect(pagina.getByRole('button', { name: 'Apurar da escala e do ponto' })).toBeEnabled()
    await fechar()

    await clicar('Enviar para atesto')
    // This wording comes from the branch where the e-mail failed but the link was copied, so the
    // walk does not depend on mail being delivered.
    await expect(pagina.getByText(/Link copiado — mande ao fiscal/)).toBeVisible()
    // A page opened straight from the browser has its own context, without the finance user's
    // session, so the inspector gets in with the link alone.
    const fiscal = await browser.newPage()
    await fiscal.goto(await pagina.getByLabel('Link do atesto').inputValue())
    await fiscal.getByRole('button', { name: 'Atestar a medição' }).click()
    await expect(pagina.getByText(/Atestada pelo cliente em/)).toBeVisible()
    await fiscal.close()

    await clicar('Gerar a fatura')
    // The high deduction makes the audit hold the invoice, and a written reason is what lets it be
    // issued.
    await pagina.getByLabel('Por que pode sair assim?').fill('A glosa foi combinada com o fiscal do contrato.')
    await clicar('Liberar e emitir')
    await expect(pagina.getByText(/pelo valor cheio foi cancelada \(substituída\)/)).toBeVisible()
    const [medicao] = await doContrato<Medicao>('medicoes')
    const faturaId = medicao!.faturaGeradaId!
    expect(medicao!.valores!.turnosCobertos).toBeGreaterThan(0)
    // Polling is needed because the page can show the message before the stored invoice is seen to
    // change.
    await expect.poll(() => banco.ler(`${RAIZ}/faturas/${prevista.id}`)).toMatchObject({ status: 'Cancelada' })
    // The issued amount and withholdings must be the ones frozen at closing, not a new
    // calculation.
    await expect
      .poll(() => banco.ler(`${RAIZ}/faturas/${faturaId}`))
      .toMatchObject({
        status: 'Emitida',
        valorCentavos: medicao!.valores!.liquidoCentavos,
        retencoes: medicao!.faturaPronta!.retencoes,
      })

    const acaoDaFatura = noServidor<typeof import('../servidor/acaoDaFatura.funcao')>('acaoDaFatura', {
      nuvem: await nuvemDe('financeiro'),
    })
    // The cancellation is done outside the page, which has to notice it without a reload and offer
    // the invoice again.
    await acaoDaFatura({ acao: 'cancelar', faturaId, motivo: 'Saiu com a descrição errada' })
    await expect(pagina.getByText('A fatura anterior desta medição foi cancelada.')).toBeVisible()
    await expect(pagina.getByRole('button', { name: 'Gerar a fatura' })).toBeEnabled()
  },
)

percurso('o lugar que o contrato ganhou com a medição já montada entra nela', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const contrato = (await banco.ler(`${RAIZ}/contratos/${COM_PREVISTA}`)) as Contrato
  const { clienteId } = contrato
  // The dates carry the case: the measurement is from 3 November and the post from the 15th, so
  // the post is something the contract gained afterwards. A post older than the measurement would
  // pass for one that somebody took out.
  await banco.gravar(`${RAIZ}/medicoes/copiada`, {
    ...{ contratoId: COM_PREVISTA, clienteId, clienteNome: 'Cliente', competencia: '2026-11', status: 'Aberta' },
    ...{ postos: [], indicadores: [], criadoEm: new Date('2026-11-03T12:00:00Z') },
  })
  const posto = { nome: 'Guarita nova', clienteId, contratoId: COM_PREVISTA, status: 'Ativo' }
  await banco.gravar(`${RAIZ}/postos/guarita`, { ...posto, criadoEm: new Date('2026-11-15T12:00:00Z') })
  const pagina = await abrir('financeiro', '/app/medicoes?medicao=copiada')
  const falta = pagina.getByText(/o contrato ganhou .*Guarita nova/)
  await expect(falta).toBeVisible()
  await pagina.getByRole('button', { name: 'Montar de novo' }).click()
  await expect(falta).toBeHidden()
  await expect(pagina.getByText('Guarita nova', { exact: true })).toBeVisible()
})
