/*
 * Walks through everyday tasks in a real browser and counts how many pass. The steps run in order
 * on one server and one browser, so what one writes can be seen by those after it, while their
 * browser contexts are closed as each ends. Steps act through the page as a person would and
 * mostly prove their point by waiting for a text or a field; a wait that runs out fails that step,
 * and the next one still runs.
 */
import type { Browser, Page } from 'playwright-core'
import { abrirServidorProprio, entradaDe, entrarComo, type ServidorAberto } from './base/demonstracao'
import { abrirNavegador } from './base/navegador'

interface Lugar {
  navegador: Browser
  servidor: ServidorAberto
  /** Uma página em que a pessoa já entrou; um erro nela reprova o passo. */
  pagina: (como: string, endereco: string) => Promise<Page>
}

/** No campo da janela aberta, e não no filtro de mesmo nome da tela de trás. */
async function escolher(pagina: Page, campo: string, opcao: string) {
  await pagina.getByRole('combobox', { name: campo }).last().click()
  await pagina.getByRole('option', { name: opcao, exact: true }).click()
}

/** Sem rede, depois de o aparelho guardar a página e o que ela mostra. */
async function cortarRede(pagina: Page) {
  // `ready` resolves once a service worker is active; going offline before that would leave the
  // page nothing to reload from.
  await pagina.evaluate(() => navigator.serviceWorker.ready)
  // A cópia do aparelho é guardada um instante depois de a tela ficar pronta.
  await pagina.waitForTimeout(3_000)
  // This cuts the whole context, so other pages of the same context go offline too.
  await pagina.context().setOffline(true)
}

const PROCURAR = 'Nome, CPF, matrícula, cargo ou posto'

/** O que as pessoas fazem todo dia, num navegador de verdade, contra o servidor construído. */
const PASSOS: Record<string, (lugar: Lugar) => Promise<void>> = {
  'quem entra volta à tela que tinha pedido': async ({ navegador, servidor }) => {
    const entrada = entradaDe(servidor, 'rh')
    // Besides guarding the step, this check narrows the type so that `senha` can be read below.
    if (!('senha' in entrada)) throw new Error('A entrada do RH não tem senha.')
    // This page comes straight from the browser because `pagina` would hand over a person already
    // signed in. Script errors on it are therefore not collected.
    const pagina = await navegador.newPage({ baseURL: servidor.endereco })
    await pagina.goto('/app/funcionarios')
    await pagina.getByText('E-mail', { exact: true }).click()
    await pagina.locator('[name=email]').fill(entrada.email)
    // The wrong password comes first: the requested address has to survive a refused attempt as
    // well.
    await pagina.locator('[name=senha]').fill('errada')
    await pagina.getByRole('button', { name: 'Entrar' }).click()
    // An alert element with no text in it doesn't count as the refusal.
    await pagina.getByRole('alert').filter({ hasText: /\S/ }).waitFor()
    await pagina.locator('[name=senha]').fill(entrada.senha)
    await pagina.getByRole('button', { name: 'Entrar' }).click()
    await pagina.waitForURL('**/app/funcionarios')
  },
  'o RH acha uma pessoa pela matrícula': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios')
    await rh.getByPlaceholder(PROCURAR).fill('1060')
    // The space after the 1 matters: "Mostrando 10 de" doesn't match.
    await rh.getByText(/^Mostrando 1 de/).waitFor()
  },
  'quem não pode abrir uma tela fica sabendo': async ({ pagina }) => {
    const financeiro = await pagina('financeiro', '/app/usuarios')
    await financeiro.getByText('O seu acesso não inclui').waitFor()
  },
  'o que um muda aparece na hora na tela do outro': async ({ pagina }) => {
    // The RH page opens before the change and is not reloaded, so the new name can only reach it
    // by itself.
    const rh = await pagina('rh', '/app/funcionarios')
    const admin = await pagina('admin', '/app/identidade')
    await admin.getByLabel('Nome de exibição').fill('Nome trocado agora')
    await admin.getByRole('button', { name: 'Salvar' }).click()
    await rh.getByText('Nome trocado agora').first().waitFor()
  },
  'cadastrar à mão: o salário vem do cargo e sai na ficha impressa': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios?ficha=nova')
    await rh.getByLabel(/^Nome completo/).fill('Joaquim Nascimento Prado')
    await rh.getByLabel('CPF').fill('417.385.296-73')
    await rh.getByRole('radio', { name: 'Contrato' }).click()
    await escolher(rh, 'Cargo', 'Vigilante')
    await rh.getByLabel('Admissão').fill('05/01/2026')
    // Nobody types the salary. It is read after the job is chosen, and the same figure is then
    // looked for on the printed sheet, so the step doesn't depend on a fixed amount.
    const salario = await rh.getByLabel('Salário base').inputValue()
    await rh.getByRole('button', { name: 'Cadastrar' }).click()
    await rh.getByRole('button', { name: 'Imprimir' }).click()
    // The wait for the popup starts before the click; started afterwards, it could miss a window
    // that had already opened.
    const papel = rh.waitForEvent('popup')
    await rh.getByRole('menuitem', { name: 'via do RH' }).click()
    await (await papel).getByText(`R$ ${salario}`).waitFor()
  },
  'férias lançadas sem rede esperam, sobem e se pagam': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios?ficha=pessoa-021&aba=ferias')
    await rh.getByRole('button', { name: 'Lançar férias' }).click()
    const janela = rh.getByRole('dialog')
    // The form has to be on screen before the network goes, as the window is opened while still
    // online.
    await janela.getByLabel(/^Primeiro dia/).waitFor()
    await rh.context().setOffline(true)
    await janela.getByRole('button', { name: 'Lançar férias' }).click()
    await janela.getByText('Sem internet').waitFor()
    // `count` doesn't wait: it looks at the window as it is once the offline notice has appeared.
    if (await janela.getByRole('alert').count()) throw new Error('A gravação que espera aparece como erro.')
    await rh.context().setOffline(false)
    // The click waits for the button to appear, which gives the pending record time to go up after
    // the network returns.
    await rh.getByRole('button', { name: 'Marcar como paga' }).click()
    await rh.getByRole('button', { name: 'Registrar o pagamento' }).click()
    await rh.getByText('Férias marcadas como pagas').waitFor()
  },
  'a mesma planilha duas vezes não repete ninguém': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/importacao')
    const buffer = Buffer.from('Nome;CPF;Cargo\nBenedito Salgado Moura;302.418.765-08;Vigilante\n')
    await rh.locator('input[type=file]').setInputFiles({ name: 'pessoas.csv', mimeType: 'text/csv', buffer })
    await rh.getByText('1 ficha nova').waitFor()
    // The same file is imported twice without being chosen again: the first pass must create one
    // person, the second none.
    for (const resultado of ['1 criado(s)', '0 criado(s)']) {
      await rh.getByRole('button', { name: 'Importar 1 linha' }).click()
      await rh.getByText(resultado).first().waitFor()
    }
  },
  'quem recebe o convite entra, e o que pode muda na hora': async ({ navegador, servidor, pagina }) => {
    const admin = await pagina('admin', '/app/usuarios')
    await admin.getByRole('button', { name: 'Nova pessoa' }).click()
    await admin.getByLabel(/^Nome/).fill('Sueli Andrade Rocha')
    await admin.getByLabel('Usuário', { exact: true }).fill('sueli.rocha')
    await admin.getByLabel(/^Senha provisória/).fill('entrada2026')
    await escolher(admin, 'Papel', 'RH')
    await admin.getByRole('button', { name: 'Criar acesso' }).click()
    const convite = await admin.getByRole('dialog').getByText('Pelo computador').innerText()
    // `newPage` on the browser makes a context of its own, so this sign-in doesn't touch the
    // administrator's session.
    const sueli = await navegador.newPage({ baseURL: servidor.endereco })
    // Takes the address out of the invitation text, from `http` up to the next blank.
    await sueli.goto(/http\S+/.exec(convite)![0])
    await sueli.locator('[name=usuario]').fill('sueli.rocha')
    await sueli.locator('[name=senha]').fill('entrada2026')
    await sueli.getByRole('button', { name: 'Entrar' }).click()
    // A locator is looked up anew at each use, so the same constant serves to wait for the link to
    // appear and, after the role changes, for it to vanish from a page nobody reloaded.
    const importar = sueli.getByRole('link', { name: 'Importar colaboradores' })
    await importar.waitFor()
    await admin.getByRole('button', { name: 'Fechar' }).click()
    await admin.getByRole('button', { name: 'Editar o acesso de Sueli Andrade Rocha' }).click()
    await escolher(admin, 'Papel', 'Financeiro')
    await admin.getByRole('button', { name: 'Salvar permissões' }).click()
    await importar.waitFor({ state: 'hidden' })
  },
  'o que se salva sem rede sobe, ainda que se recarregue a página': async ({ pagina }) => {
    const ficha = '/app/funcionarios?ficha=pessoa-061'
    const rh = await pagina('rh', ficha)
    // Once there is a listener, a dialog stays open until it is answered; without this accept, a
    // question raised by the reload would hold the step.
    rh.on('dialog', pergunta => pergunta.accept())
    await rh.getByLabel('Telefone').fill('21955551150')
    await cortarRede(rh)
    await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
    await rh.getByText('Sem internet: ').waitFor()
    await rh.reload()
    // The network is still off, so the number comes from the device. It was typed as 21955551150
    // and is looked for the way the field formats it.
    await rh.locator('[value="(21) 95555-1150"]').waitFor()
    await rh.context().setOffline(false)
    // Another person opens the same record once the network is back; seeing the number there shows
    // that it reached the server.
    const admin = await pagina('admin', ficha)
    await admin.locator('[value="(21) 95555-1150"]').waitFor()
  },
  'sem rede, a lista já vista abre de novo': async ({ pagina }) => {
    const rh = await pagina('rh', '/app/funcionarios')
    await rh.getByText(/^Mostrando/).waitFor()
    await cortarRede(rh)
    await rh.reload()
    // Zero is refused here: "Mostrando 0 de" would mean the screen opened without its list.
    await rh.getByText(/^Mostrando [1-9]\d* de/).waitFor()
  },
}

const PRAZO_MS = 30_000

async function passar(passo: (lugar: Lugar) => Promise<void>, navegador: Browser, servidor: ServidorAberto) {
  const erros: string[] = []
  const pagina: Lugar['pagina'] = async (como, endereco) => {
    const contexto = await entrarComo(navegador, servidor, como)
    contexto.setDefaultTimeout(PRAZO_MS)
    const nova = await contexto.newPage()
    // These errors happen outside the step's own promise, so they are kept here and thrown at the
    // end.
    nova.on('pageerror', erro => erros.push(erro.stack ?? erro.message))
    await nova.goto(endereco)
    return nova
  }
  try {
    await passo({ navegador, servidor, pagina })
  } finally {
    // Contexts the steps opened directly on the browser are closed too, so no sign-in or offline
    // state passes to the next step.
    await Promise.all(navegador.contexts().map(c => c.close()))
  }
  // Reached when the step itself finished; if it threw, its own error is the one reported.
  if (erros.length) throw new Error(erros.join('\n'))
}

export async function percorrer(): Promise<{ passaram: number; falharam: number }> {
  const contagem = { passaram: 0, falharam: 0 }
  const [servidor, navegador] = await Promise.all([abrirServidorProprio(), abrirNavegador()])
  try {
    for (const [nome, passo] of Object.entries(PASSOS))
      try {
        // The `await` keeps the failure inside this `try`; without it the step would count as
        // passed and overlap the next.
        await passar(passo, navegador, servidor)
        contagem.passaram++
        console.log(`✓ navegador: ${nome}`)
      } catch (erro) {
        contagem.falharam++
        console.log(`✗ navegador: ${nome}\n${erro instanceof Error ? erro.message : erro}`)
      }
  } finally {
    // The browser goes first, so no page is left talking to a server that is closing.
    await navegador.close()
    await servidor.fechar()
  }
  return contagem
}
