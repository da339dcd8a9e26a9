/*
 * These two browser journeys drive the portal sign-in end to end, with several pages sharing one
 * server whose data the test reads and writes directly. The first goes from HR's link to a
 * password made on the phone, then to a sign-in with CPF the next morning. The second blocks
 * access from a borrowed computer and returns through a new link. Each page is a separate session,
 * so a step on one is checked by what another then shows, and the steps depend on their order.
 */
import { entradaDe } from '@ferramentas/base/entradas'
import { navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { vinculoPj } from '@/cadastro/vinculo'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { podeTerPortal } from '../acessos/podeTerPortal'

const SENHA = 'ronda das 22h'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'com o link do RH a pessoa cria a senha no celular e, no dia seguinte, entra com o CPF',
  async ({ abrir, servidor, irPara }) => {
    const { banco } = servidor.meios
    // Ids that already have an access record. The journey needs somebody who may have the portal
    // and isn't in this set, since only then does the row start as "Sem acesso". With nobody left,
    // the destructuring below throws.
    const comAcesso = new Set((await banco.buscar(`${RAIZ}/portal_pessoas`)).map(({ id }) => id))
    const { id, nome, cpf } = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`)).find(
      pessoa => podeTerPortal(pessoa) && !comAcesso.has(pessoa.id),
    )!

    const rh = await abrir('rh', `/app/portal-colaborador?busca=${encodeURIComponent(nome)}`)
    const linha = rh.getByRole('row').filter({ hasText: nome })
    await expect(linha).toContainText('Sem acesso')
    await linha.getByRole('button', { name: 'Gerar link' }).click()
    const mensagem = await rh.getByRole('dialog').getByText('Este é o seu acesso ao Portal do Colaborador').innerText()
    // The address is cut out of the message text: the match ends with the word characters after
    // /acesso/, so punctuation or text that follows stays out.
    const convite = /https?:\/\/\S+\/acesso\/\w+/.exec(mensagem)![0]

    const celular = await abrir('ninguem', convite, CELULAR)
    await celular.getByLabel('CPF').fill(cpf!)
    await celular.getByLabel('Crie a sua senha').fill(SENHA)
    await celular.getByRole('button', { name: 'Criar a senha e entrar' }).click()
    const barra = celular.getByRole('navigation', { name: 'Portal' })
    await expect(barra.getByRole('button', { name: 'Início' })).toHaveAttribute('aria-current', 'page')
    expect(new URL(celular.url()).pathname).toBe('/portal/demonstracao')
    // The HR page has not been reloaded since the link was made, so this also proves that its row
    // follows the change by itself.
    await expect(linha).toContainText('Ativo')

    // The same link in another session, after it was used: criarSenhaPeloLink revokes it while
    // preparing the account, so it must be refused here.
    const outro = await abrir('ninguem', convite, CELULAR)
    await expect(outro.getByRole('alert')).toContainText('Este link não é válido')

    await barra.getByRole('button', { name: 'Mais' }).click()
    await celular.getByRole('button', { name: 'Sair do portal' }).click()
    await celular.getByRole('dialog').getByRole('button', { name: 'Sair', exact: true }).click()
    // Exact, because a loose match for "Entrar" would also accept "Criar a senha e entrar".
    await expect(celular.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
    await irPara('2026-12-01 07:00')
    await celular.getByLabel('CPF').fill(cpf!)
    // getByLabel accepts part of a label, so "Senha" can match more than one element; first()
    // keeps the strict locator from failing.
    await celular.getByLabel('Senha').first().fill(SENHA)
    await celular.getByRole('button', { name: 'Entrar', exact: true }).click()
    await expect(barra).toBeVisible()

    // Já não pode ter portal, e ainda entra: só resta desligá-lo.
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { vinculo: vinculoPj })
    await expect(linha.getByRole('button', { name: 'Novo link' })).toBeHidden()
    // The assertion needs a single element, so it fails if the row holds any button besides the
    // one that turns the access off.
    await expect(linha.getByRole('button')).toHaveAccessibleName(`Desligar o acesso de ${nome}`)
  },
)

/** Tudo o que a página guardou neste navegador. */
const guardadoNoNavegador = (pagina: Page) =>
  pagina.evaluate(async () => {
    // Turns an IndexedDB request into a promise; a failed request rejects, so the journey stops
    // instead of comparing an incomplete list.
    const pronto = <T>(pedido: IDBRequest<T>) =>
      new Promise<T>((certo, errado) => {
        pedido.onsuccess = () => certo(pedido.result)
        pedido.onerror = () => errado(pedido.error)
      })
    const guardados: unknown[] = [{ ...localStorage }, { ...sessionStorage }]
    for (const { name } of await indexedDB.databases()) {
      const banco = await pronto(indexedDB.open(name!))
      // Each store is read in its own transaction, because an IndexedDB transaction closes by
      // itself once it has no pending request.
      for (const gaveta of banco.objectStoreNames)
        guardados.push(await pronto(banco.transaction(gaveta).objectStore(gaveta).getAll()))
      banco.close()
    }
    // One string for everything, so a single search finds an id at whatever depth it was stored.
    return JSON.stringify(guardados)
  })

percurso(
  'quem perdeu o celular o fecha num computador emprestado, e volta com um link novo',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const { nome, cpf } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${QUEM_ENTRA.portal.funcionarioId}`))!
    const { senha } = entradaDe(servidor, 'portal') as { senha: string }
    const entrarCom = async (pagina: Page, qual: string) => {
      await pagina.getByLabel('CPF').fill(cpf!)
      await pagina.getByLabel('Senha').first().fill(qual)
      await pagina.getByRole('button', { name: 'Entrar', exact: true }).click()
    }
    const perdido = await abrir('portal', '/portal/demonstracao', CELULAR)
    const barra = (pagina: Page) => pagina.getByRole('navigation', { name: 'Portal' })
    await expect(barra(perdido)).toBeVisible()

    const emprestado = await abrir('ninguem', '/portal/demonstracao')
    await emprestado.getByLabel('Este aparelho não é só meu').check()
    await entrarCom(emprestado, senha)
    await expect(barra(emprestado)).toBeVisible()
    // This payslip is opened on the borrowed computer and its id is searched for at the end.
    // Without opening it first, finding nothing stored would prove little.
    const [contracheque] = await banco.buscar(`${RAIZ}/contracheques`, {
      filtros: [['funcionarioId', '==', QUEM_ENTRA.portal.funcionarioId]],
    })
    await navegar(emprestado, `/portal/demonstracao/documentos/${contracheque!.id}`)
    await expect(emprestado.getByText('Você recebe')).toBeVisible()
    await navegar(emprestado, '/portal/demonstracao/pedir/perda_do_celular')
    await emprestado.getByRole('button', { name: 'Bloquear meu acesso' }).click()
    await emprestado.getByRole('button', { name: 'Sim, bloquear' }).click()

    // Nobody touched the lost phone: the block made on the other device has to bring it back to
    // the sign-in form. The right password is then tried, and must lead to the closed-portal
    // screen.
    await expect(perdido.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
    await entrarCom(perdido, senha)
    await expect(perdido.getByRole('heading', { name: 'O portal não está aberto para você agora' })).toBeVisible()
    // Wait for the sign-in form before reading the storage: the check below reads it once and
    // doesn't retry, so it could run while the page is still leaving.
    await expect(emprestado.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
    expect(await guardadoNoNavegador(emprestado)).not.toContain(contracheque!.id)

    const rh = await abrir('rh', `/app/portal-colaborador?busca=${encodeURIComponent(nome)}`)
    await rh.getByRole('row').filter({ hasText: nome }).getByRole('button', { name: 'Novo link' }).click()
    const mensagem = await rh.getByRole('dialog').getByText('Este é o seu acesso ao Portal do Colaborador').innerText()
    const novo = await abrir('ninguem', /https?:\/\/\S+\/acesso\/\w+/.exec(mensagem)![0], CELULAR)
    await novo.getByLabel('CPF').fill(cpf!)
    await novo.getByLabel('Crie a sua senha').fill(SENHA)
    await novo.getByRole('button', { name: 'Criar a senha e entrar' }).click()
    await expect(barra(novo)).toBeVisible()
  },
)
