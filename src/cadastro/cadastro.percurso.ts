/*
 * Drives the app through a real browser, one registered journey per scenario, opening pages as
 * named users and waiting on what the screen shows. The journeys cover finding, listing,
 * registering and importing people, then what happens to changes and lists when the network drops.
 * A few first write to the test server's database, so that the page opens on a known state. The
 * offline ones depend on order: load, cut the network, act, and only then reconnect or reload.
 */
import { cortarRede, escolher } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Locator } from '@playwright/test'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

percurso('o RH acha uma pessoa pela matrícula', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios')
  await rh.getByPlaceholder('Nome, CPF, matrícula, cargo ou posto').fill('1060')
  // The space after the 1 matters: "Mostrando 10 de" does not match, so the wait ends only when
  // one person is left.
  await rh.getByText(/^Mostrando 1 de/).waitFor()
})

/** Onde começa e onde acaba o que lá se lê. */
const pontas = (onde: Locator) =>
  onde.evaluate(elemento => {
    // A range over the contents measures the text itself, while the element's own box would
    // include padding and empty width. Rounding to whole pixels absorbs fractions.
    const texto = document.createRange()
    texto.selectNodeContents(elemento)
    const { left, right } = texto.getBoundingClientRect()
    return { comeca: Math.round(left), acaba: Math.round(right) }
  })

percurso('os títulos da lista estão por cima das colunas, em todas as linhas', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // Counted from the server's clock, not the machine's, so the exit stays two days in the past
  // whatever day the server is set to.
  const desligamentoEm = somarDias(diaNoFuso(servidor.agora()), -2)
  const saida = (id: string, dados: object) =>
    banco.atualizar(`${RAIZ}/funcionarios/${id}`, { desligamentoEm, ...dados })
  await saida('pessoa-060', { nome: 'Abel por concluir' })
  await saida('pessoa-061', { nome: 'Abel que saiu', status: 'Desligado' })
  for (const como of ['rh', 'financeiro']) {
    const pagina = await abrir(como, '/app/funcionarios?quadro=todos')
    // evaluateAll below does not wait for rows, so the list has to be on screen first.
    await pagina.getByText('Abel que saiu').waitFor()
    const linhas = pagina.locator('main article')
    // Each row becomes one string of its columns' left edges, such as "16 240 410". Equal rows
    // collapse in the Set to a single entry; an empty list gives zero entries and fails too.
    const comecos = await linhas.evaluateAll(todas =>
      todas.map(linha => [...linha.children].map(coluna => Math.round(coluna.getBoundingClientRect().x)).join(' ')),
    )
    expect([...new Set(comecos)], `as colunas de todas as linhas, como ${como}`).toHaveLength(1)
    const fatos = linhas.first().locator('> span')
    const { comeca } = await pontas(pagina.getByTitle('Ordenar por lotação'))
    expect(comeca).toBe((await pontas(fatos.first())).comeca)
    // Admission is compared by its right edge, whereas the column before it is compared by its
    // left.
    const { acaba } = await pontas(pagina.getByTitle('Ordenar por admissão'))
    expect(acaba).toBe((await pontas(fatos.last())).acaba)
  }
})

percurso('cadastrar à mão: o salário vem do cargo e sai na ficha impressa', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios?ficha=nova')
  await rh.getByLabel(/^Nome completo/).fill('Joaquim Nascimento Prado')
  await rh.getByLabel('CPF').fill('417.385.296-73')
  await rh.getByRole('radio', { name: 'Contrato' }).click()
  await escolher(rh, 'Cargo', 'Vigilante')
  await rh.getByLabel('Admissão').fill('05/01/2026')
  // Never typed here: it is read after the job is chosen and before the form is submitted, then
  // expected on the printout.
  const salario = await rh.getByLabel('Salário base').inputValue()
  await rh.getByRole('button', { name: 'Cadastrar' }).click()
  await rh.getByRole('button', { name: 'Imprimir' }).click()
  // Listening starts before the click that opens the window; awaiting only afterwards could miss
  // the event.
  const papel = rh.waitForEvent('popup')
  await rh.getByRole('menuitem', { name: 'via do RH' }).click()
  await (await papel).getByText(`R$ ${salario}`).waitFor()
})

percurso('férias lançadas sem rede esperam, sobem e se pagam', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-021&aba=ferias')
  await rh.getByRole('button', { name: 'Lançar férias' }).click()
  const janela = rh.getByRole('dialog')
  await janela.getByLabel(/^Primeiro dia/).waitFor()
  await rh.context().setOffline(true)
  // Scoped to the dialog because the page button that opened it has the same name.
  await janela.getByRole('button', { name: 'Lançar férias' }).click()
  await janela.getByText('Sem internet').waitFor()
  expect(await janela.getByRole('alert').count(), 'a gravação que espera não é um erro').toBe(0)
  await rh.context().setOffline(false)
  await rh.getByRole('button', { name: 'Marcar como paga' }).click()
  await rh.getByRole('button', { name: 'Registrar o pagamento' }).click()
  await rh.getByText('Férias marcadas como pagas').waitFor()
})

/**
 * Three rows but two CPFs: the repeated one has a contract ended in 2023 and a current one from
 * 2025.
 */
const DA_FOLHA = `Nome do Empregado;CPF;Admissão;Função;Situação;Demissão
Benedito Salgado Moura;302.418.765-08;01/03/2020;VIGILANTE;Trabalhando;
Celina Prado Teles;529.982.247-25;01/02/2018;PORTEIRO;Demitido;10/05/2023
Celina Prado Teles;529.982.247-25;01/08/2025;VIGILANTE;Trabalhando;`

percurso('a mesma planilha duas vezes não repete ninguém, nem traz o contrato que acabou', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/importacao')
  const buffer = Buffer.from(DA_FOLHA)
  await rh.locator('input[type=file]').setInputFiles({ name: 'pessoas.csv', mimeType: 'text/csv', buffer })
  await rh.getByText('2 fichas novas').waitFor()
  // The first pass creates two records from three rows, the second none, and both must still
  // report the ended contract.
  for (const resultado of ['2 criado(s)', '0 criado(s)']) {
    await rh.getByRole('button', { name: 'Importar 3 linhas' }).click()
    await rh.getByText(resultado).first().waitFor()
    await rh.getByText('já saiu, em 10/05/2023').first().waitFor()
  }
})

for (const [trava, caso] of [
  [false, ''],
  [true, ', e com a trava do contador'],
] as const)
  percurso(`o que se salva sem rede sobe, ainda que se recarregue a página${caso}`, async ({ abrir, servidor }) => {
    await servidor.meios.banco.mesclar(RAIZ, { centralContador: { trava } })
    const ficha = '/app/funcionarios?ficha=pessoa-061'
    const rh = await abrir('rh', ficha, ABRE_SEM_REDE)
    // With no listener Playwright dismisses dialogs; accepting them lets the reload go on if the
    // page asks about leaving.
    rh.on('dialog', pergunta => pergunta.accept())
    await rh.getByLabel('Telefone').fill('21955551150')
    await cortarRede(rh)
    await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
    await rh.getByText('Sem internet: ').waitFor()
    await rh.reload()
    await rh.locator('[value="(21) 95555-1150"]').waitFor()
    await rh.context().setOffline(false)
    // Seeing the number in another user's page shows that it left the first user's browser.
    const admin = await abrir('admin', ficha)
    await admin.locator('[value="(21) 95555-1150"]').waitFor()
  })

percurso('sem rede, a lista já vista abre de novo', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios', ABRE_SEM_REDE)
  await rh.getByText(/^Mostrando/).waitFor()
  await cortarRede(rh)
  await rh.reload()
  // Stricter than the wait before the cut: "Mostrando 0 de" would pass there, but here the first
  // digit must be 1 to 9.
  await rh.getByText(/^Mostrando [1-9]\d* de/).waitFor()
})
