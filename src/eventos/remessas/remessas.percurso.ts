/*
 * Walks through the payment of diárias in the browser, from choosing people to reading the bank's
 * return. Finance generates the file, and the admin then imports four returns built from it: one
 * from another company, one with an unknown code, a normal one, and the normal one again. After
 * each import the diárias are read from the database, because what the dialog says does not prove
 * what was stored. The order matters: the first two must leave the remessa untouched for the third
 * to act on.
 */
import { readFileSync } from 'node:fs'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Prestador } from '@/cadastro/prestador'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { elegibilidadeDoPagamento } from '../pagar/elegibilidade'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { retornoDoBanco } from './paraTestes'

percurso(
  'o financeiro paga as diárias do mês num arquivo, e o retorno do banco mexe só no que é nosso',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Closed but still unpaid diárias, the candidates for the file.
    const prontas = await banco.buscar<PresencaDeEvento>(`${RAIZ}/eventos_presencas`, {
      filtros: [
        ['pagamento', '==', 'pendente'],
        ['saidaEm', '!=', null],
      ],
    })
    const fichas = mapaPorId(await banco.buscar<Prestador>(`${RAIZ}/prestadores`))
    // Três pessoas, e uma delas trabalhou em duas noites.
    const vezes = [...agruparPor(prontas, ({ prestadorId }) => prestadorId).values()].filter(
      dela =>
        dela.every(({ arquivoCancelado }) => !arquivoCancelado) &&
        elegibilidadeDoPagamento(dela, fichas).every(({ motivo }) => !motivo),
    )
    // The test data must contain someone with several eligible diárias and two people with one
    // each; otherwise the three Pix expected below cannot come out.
    const [deDuas] = vezes.filter(dela => dela.length > 1)
    const deUma = vezes.filter(dela => dela.length === 1).slice(0, 2)
    const nomes = [deDuas!, ...deUma].map(([presenca]) => presenca!.prestadorNome)

    const financeiro = await abrir('financeiro', '/app/eventos-financeiro?secao=diarias')
    for (const nome of nomes) {
      await financeiro.getByPlaceholder('Pessoa, casa, chave…').fill(nome)
      const caixas = financeiro.getByRole('checkbox', { name: nome, exact: true })
      // Waits for the filter to take effect. The call to all() on the next line does not wait, and
      // could pick up checkboxes of other people. The first name is the one with several diárias.
      await expect(caixas).toHaveCount(nome === nomes[0] ? deDuas!.length : 1)
      for (const caixa of await caixas.all()) await caixa.check({ force: true })
    }
    await financeiro.getByRole('button', { name: 'Gerar o arquivo do banco' }).click()
    // The wait for the download is set up before the click, or a quick download could be missed.
    const [baixado] = await Promise.all([
      financeiro.waitForEvent('download'),
      financeiro.getByRole('button', { name: 'Gerar o arquivo', exact: true }).click(),
    ])
    await expect(financeiro.getByText(/^Arquivo gerado: 3 Pix · .* saíram em UM Pix só/)).toBeVisible()
    // Latin1 maps each byte to one character, so the fixed positions of the bank file survive the
    // reading, the edits and the writing back.
    const arquivo = readFileSync(await baixado.path(), 'latin1')

    const admin = await abrir('admin', '/app/eventos-financeiro?secao=remessas')
    const importar = async (conteudo: string) => {
      await admin.getByLabel('Arquivo de retorno do banco').setInputFiles({
        name: 'RETORNO.RET',
        mimeType: 'text/plain',
        buffer: Buffer.from(conteudo, 'latin1'),
      })
      const janela = admin.getByRole('dialog')
      await expect(janela.getByRole('heading', { name: /^Retorno do / })).toBeVisible()
      return janela
    }
    // Takes the newest remessa, the one just generated, and returns name, payment state and
    // refusal reason for each of its diárias, in the order of presencaIds.
    const diarias = async () => {
      const { presencaIds } = (
        await banco.buscar<RemessaDeEvento>(`${RAIZ}/eventos_remessas`, { ordem: [['criadoEm', 'desc']], limite: 1 })
      )[0]!
      const lidas = await Promise.all(
        presencaIds.map(id => banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/${id}`)),
      )
      return lidas.map(lida => [lida!.prestadorNome, lida!.pagamento, lida!.pagamentoRetornoMotivo ?? null])
    }

    // O mesmo número de arquivo, de outra empresa do mesmo banco.
    const deOutra = `${arquivo.slice(0, 18)}45723174000110${arquivo.slice(32)}`
    const alheio = await importar(retornoDoBanco(deOutra, ['00', '00', '00'], '090000'))
    await expect(alheio.getByText('Sem dono: 3')).toBeVisible()
    await admin.keyboard.press('Escape')
    // The other company's file said 00 for all three Pix, and still nothing here may become paid.
    expect((await diarias()).every(([, pagamento]) => pagamento === 'em_remessa')).toBe(true)

    // Q7 is in no table, so the answer is uncertain. The diárias must stay in the remessa, since
    // putting them back in the queue could lead to paying twice.
    const naoSeSabe = await importar(retornoDoBanco(arquivo, ['Q7', 'Q7', 'Q7'], '090000'))
    await expect(naoSeSabe.getByText(/^O banco respondeu "código Q7 .* não se sabe se vai pagar a /)).toBeVisible()
    await admin.keyboard.press('Escape')
    expect((await diarias()).every(([, pagamento]) => pagamento === 'em_remessa')).toBe(true)

    // One answer per Pix, not per diária: the person with several diárias takes a single one of
    // the three codes.
    const retorno = retornoDoBanco(arquivo, ['00', 'AL', 'BD'])
    const nosso = await importar(retorno)
    for (const titulo of ['Pagos: 1', 'Recusados: 1', 'Agendados: 1'])
      await expect(nosso.getByText(titulo)).toBeVisible()
    await admin.keyboard.press('Escape')
    const depois = await diarias()
    // Compares the set of states, because which person received which code depends on the order of
    // the Pix in the file.
    expect(new Set(depois.map(([, pagamento]) => pagamento))).toEqual(new Set(['pago', 'pendente', 'em_remessa']))
    const recusada = depois.find(([, pagamento]) => pagamento === 'pendente')!
    expect(recusada[2]).toBeTruthy()

    // Importing the same file again must be harmless: the dialog recognises the three answers, and
    // the stored states and reasons stay identical.
    const repetido = await importar(retorno)
    await expect(repetido.getByText('3 pagamentos o banco já tinha dito')).toBeVisible()
    expect(await diarias()).toEqual(depois)

    // Back on the finance screen, the refused person must be in the queue with the bank's reason
    // and be selectable again. The first match is enough, since this may be the person with
    // several diárias.
    await financeiro.getByPlaceholder('Pessoa, casa, chave…').fill(String(recusada[0]))
    await expect(financeiro.getByText(String(recusada[2])).first()).toBeVisible()
    await expect(financeiro.getByRole('checkbox', { name: String(recusada[0]), exact: true }).first()).toBeEnabled()

    // As noites de uma remessa são as dela, e não as do período que a tela mostra.
    await navegar(admin, '/app/eventos-financeiro?secao=remessas&de=2020-01-01&ate=2020-01-01')
    await admin.getByTitle('Ver os eventos desta remessa').first().click()
    await expect(admin.getByText(/^\d+ diária\(s\) · R\$/).first()).toBeVisible()
  },
)
