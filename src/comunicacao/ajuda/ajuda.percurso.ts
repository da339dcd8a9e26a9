/*
 * Walks through help in a real browser, from the search box to the task, to a person's record and
 * to a narrated lesson. The first walk also listens to the websocket, to prove that the search
 * loads its data only when used. The second goes back and forth between the list and the lesson's
 * own tab.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'

// The words typed, 'mandar embora', are not in the title of the task they must find.
percurso('do cabeçalho se chega à tarefa e à pessoa; antes do foco, nada se lê', async ({ abrir, servidor }) => {
  const { nome } = (await servidor.meios.banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
  // Only the first name is spoilt, by swapping its second and third letters: 'Marcos' would become
  // 'Mracos'. It takes a name of at least three letters.
  const [primeiro = '', ...resto] = nome.split(' ')
  // Duas letras fora do lugar, como quem digita depressa.
  const malEscrito = [`${primeiro[0]}${primeiro[2]}${primeiro[1]}${primeiro.slice(3)}`, ...resto].join(' ')

  const rh = await abrir('rh', '/app/central-ajuda')
  const pedidos: string[] = []
  // Collects what the page sends, not what it receives.
  rh.on('websocket', canal => canal.on('framesent', ({ payload }) => pedidos.push(String(payload))))
  // The listener only catches sockets opened after it was registered, so the page has to connect
  // again.
  await rh.reload()
  const busca = rh.getByRole('combobox', { name: 'Buscar no sistema' })
  await expect(busca).toBeVisible()
  await expect(rh.getByText('Por assunto')).toBeVisible()
  const leuClientes = () => pedidos.some(pedido => pedido.includes('/clientes"'))
  // Means something only because the page is already drawn by now; checked earlier, it would pass
  // for lack of time.
  expect(leuClientes()).toBe(false)

  await busca.fill('mandar embora')
  // The request leaves some time after the typing, hence the polling.
  await expect.poll(leuClientes).toBe(true)
  await expect(rh.getByRole('option', { name: 'Desligar uma pessoa' })).toBeVisible()
  await busca.press('Enter')
  // A ajuda se abre por cima da tela em que se faz, e o endereço fica limpo.
  const painel = rh.getByRole('dialog', { name: 'Ajuda' })
  await expect(painel.getByRole('heading', { name: 'Rescisão: desligar uma pessoa' })).toBeVisible()
  await expect(painel.locator('[data-foco="tarefa-0"]')).toBeFocused()
  const foto = painel.locator('[data-foco="tarefa-0"] figure')
  await expect(foto.getByRole('img', { name: 'Tela do sistema neste passo' })).toBeVisible()
  await expect(foto.getByText('Clique aqui')).toBeVisible()
  await expect(rh).toHaveURL(/\/app\/funcionarios$/)
  await rh.keyboard.press('Escape')

  await busca.fill(malEscrito)
  await rh.getByRole('group', { name: 'Colaboradores' }).getByRole('option', { name: nome }).click()
  await expect(rh).toHaveURL(/\/app\/funcionarios\?ficha=pessoa-060/)
})

percurso('a aula deixada no meio, noutra aba, continua de onde parou', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/central-ajuda?trilha=departamento-pessoal')
  const daLista = rh.getByRole('link', { name: /Dar férias sem perder o prazo/ })
  // Waiting starts before the click, otherwise the new tab could open unnoticed.
  const [aula] = await Promise.all([rh.waitForEvent('popup'), daLista.click()])
  await expect(aula.getByText('passo 1 de 2')).toBeVisible()
  // Three presses: step 2 of 2, then step 1 of the next part, then its step 2 of 4.
  for (let i = 0; i < 3; i++) await aula.getByRole('button', { name: 'Próximo' }).click()
  await expect(aula.getByText('Lançar as férias · passo 2 de 4')).toBeVisible()

  // Dois passos da primeira parte e dois da segunda, de oito.
  await expect(rh.getByRole('progressbar', { name: 'Aula Dar férias sem perder o prazo: 50%' })).toBeVisible()
  const [retomada] = await Promise.all([
    rh.waitForEvent('popup'),
    rh.getByRole('link', { name: 'Continuar a trilha' }).click(),
  ])
  await expect(retomada.getByText('Lançar as férias · passo 2 de 4')).toBeVisible()
})
