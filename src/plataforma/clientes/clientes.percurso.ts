/*
 * Drives two long journeys in a browser, against a server whose data the test can also read
 * directly. The first creates a client, loses the answer, tries again, and signs in with the
 * password taken from the invitation text. The second makes support visits to a client, counts the
 * records they leave, and then looks for the same records in the console and in the client's own
 * history. Within each journey the steps build on each other, so their order cannot change.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { escolher, navegar, noPrimeiroPedido, perderAResposta } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { criarConta } from '@/contador/paraTestes'
import type { Fatura } from '@/faturamento/tipos'

/**
 * Both journeys act as this team account; the second also uses its uid to find the records it
 * left.
 */
const equipeInteira = ({ meios }: ServidorProprio) => criarConta(meios, 'dona@plataforma.example', { equipe: true })

percurso(
  'um cliente criado duas vezes, por uma queda, é um só, e a senha da mensagem o abre',
  async ({ abrir, servidor }) => {
    const equipe = await abrir(await equipeInteira(servidor), '/console?secao=clientes')
    // Exact names are needed because Playwright otherwise matches any part of a name, ignoring
    // case.
    const botao = (name: string) => equipe.getByRole('button', { name, exact: true })
    await botao('Novo cliente').click()
    await botao('Continuar').click()
    // Pressing Continuar on the empty form stays on the company step, with the focus in the CNPJ
    // field.
    await expect(equipe.getByRole('textbox', { name: 'CNPJ' })).toBeFocused()
    await equipe.getByText('Ainda não tem CNPJ').click()
    await equipe.getByLabel('Nome no sistema').fill('Guarda Nova Ltda')
    // Clicking here takes the focus off the name, and the code is then expected to be filled in:
    // "Guarda Nova Ltda" loses its "Ltda" and becomes "guarda-nova".
    await equipe.getByLabel('Código do ambiente').click()
    await expect(equipe.getByLabel('Código do ambiente')).toHaveValue('guarda-nova')
    await botao('Continuar').click()
    await equipe.getByRole('textbox', { name: 'Nome' }).fill('Rita Souza')
    await equipe.getByRole('textbox', { name: 'E-mail' }).fill('rita@guardanova.example')
    await botao('Continuar').click()

    // O servidor cria, e a resposta se perde no caminho.
    await noPrimeiroPedido(equipe, '**/criarClienteSaas', perderAResposta)
    // Only the first request loses its answer, so the second click below goes through with the
    // same form.
    await botao('Criar cliente').click()
    await equipe.getByText('toque em Criar cliente de novo').waitFor()
    await botao('Criar cliente').click()
    // This text belongs to the second attempt. criarNovoCliente generates a password on each call,
    // so signing in with this one further down shows that the message carries the password that
    // works.
    const convite = await equipe.getByLabel('Texto do convite').inputValue()
    const senha = /^Senha provisória: (.+)$/m.exec(convite)![1]!
    await botao('Abrir a ficha do cliente').click()
    await botao('Sair sem mandar').click()
    const ficha = equipe.getByRole('dialog', { name: 'Guarda Nova Ltda' })
    await expect(ficha).toContainText('Ainda não entrou no sistema.')
    await expect(ficha).toContainText('Nenhuma empresa cadastrada ainda.')
    // The rollout is already at 0% because the empty form asks for it to be started by default.
    await expect(ficha).toContainText('0% respondido.')
    await ficha.getByRole('button', { name: 'Fechar' }).click()
    // Two creation requests reached the server, yet the list has a single client.
    await expect(equipe.getByRole('button', { name: 'Guarda Nova Ltda', exact: true })).toHaveCount(1)

    // The link in the message is absolute, and only the part from "/login" on is kept, with its
    // query, so that it opens on the server of this test.
    const rita = await abrir(
      'ninguem',
      new URL(/^Entrar: (.+)$/m.exec(convite)![1]!).href.replace(/^.*?(?=\/login)/, ''),
    )
    await rita.getByLabel('Usuário').fill('rita@guardanova.example')
    await rita.getByLabel('Senha', { exact: true }).fill(senha)
    await rita.getByRole('button', { name: 'Entrar', exact: true }).click()
    await rita.waitForURL('**/app/**')
    // Opens the record again after Rita's sign-in, to see the access item change from never
    // entered to a date.
    await navegar(equipe, '/console?secao=clientes&cliente=guarda-nova')
    await expect(equipe.getByRole('dialog')).toContainText('Último acesso em')

    // Mandado outra vez a quem nunca entrou, o acesso tem senha nova: fechar por engano não a perde.
    await navegar(equipe, '/console?secao=clientes&cliente=principal')
    await botao('Mandar o acesso').click()
    const mensagem = equipe.getByLabel('Texto do convite')
    await expect(mensagem).toHaveValue(/Senha provisória/)
    // Closing asks first, and Voltar must bring back the same message.
    await botao('Fechar').click()
    await botao('Voltar').click()
    await expect(mensagem).toBeVisible()
  },
)

percurso(
  'o que a equipe fez dentro de um cliente é o mesmo no console e no histórico dele',
  async ({ abrir, nuvemDe, servidor }) => {
    const conta = await equipeInteira(servidor)
    // Starts a support visit from the console, and returns the page once the button to go back
    // shows that it is inside the client. The detail typed here is what later tells the two visits
    // apart.
    const entrar = async (detalhe: string) => {
      const pagina = await abrir(conta, '/console?secao=suporte')
      const cliente = pagina.getByRole('listitem').filter({ hasText: 'demonstracao' })
      // The position is in pixels from the top of the viewport.
      expect((await cliente.boundingBox())?.y, 'o primeiro cliente está logo por baixo da busca').toBeLessThan(400)
      await cliente.getByRole('button', { name: 'Entrar' }).click()
      await escolher(pagina, 'Motivo', 'Suporte pedido pelo cliente')
      await pagina.getByLabel('O que vai fazer').fill(detalhe)
      await pagina.getByRole('dialog').getByRole('button', { name: 'Entrar', exact: true }).click()
      await pagina.getByRole('button', { name: 'Voltar ao console' }).waitFor()
      return pagina
    }
    const equipe = await entrar('corrigir um telefone')
    await navegar(equipe, '/app/funcionarios?ficha=pessoa-061')
    await equipe.getByLabel('Telefone').fill('21955551150')
    await equipe.getByRole('button', { name: 'Salvar', exact: true }).click()
    // The button disappearing is the sign that saving has ended.
    await expect(equipe.getByRole('button', { name: 'Salvar', exact: true })).toHaveCount(0)
    const [fatura] = await servidor.meios.banco.buscar<Fatura>(`${RAIZ}/faturas`, {
      filtros: [['status', '==', 'Emitida']],
      limite: 1,
    })
    const nuvem = await nuvemDe(conta)
    // The invoice is cancelled by calling the function directly, with the same account and
    // environment, so it has to count in the open visit without passing through the page.
    const acaoDaFatura = noServidor<typeof import('@/faturamento/servidor/acaoDaFatura.funcao')>('acaoDaFatura', {
      nuvem,
      ambiente: 'demonstracao',
    })
    await acaoDaFatura({ acao: 'cancelar', faturaId: fatura!.id, motivo: 'Saiu em dobro' })
    const contados = async () =>
      servidor.meios.banco.contar(`${RAIZ}/logs`, { filtros: [['quemUid', '==', conta.uid]] })
    // A entrada, o telefone e a fatura: o que chegasse depois da saída já não seria desta visita.
    await expect.poll(contados).toBe(3)
    await equipe.getByRole('button', { name: 'Voltar ao console' }).click()
    await equipe.waitForURL('**/console')

    const outra = await entrar('ver a escala')
    // Two more than before: the exit from the first visit and the entry into the second.
    await expect.poll(contados).toBe(5)
    // Closing the page without using Voltar ao console leaves the second visit with no exit, as
    // checked below.
    await outra.close()

    await navegar(equipe, `/console?secao=acessos&quemUid=${conta.uid}`)
    const visitas = equipe.getByRole('row').filter({ hasText: 'dona@plataforma.example' })
    // The console groups the five records into two rows, one for each visit.
    await expect(visitas).toHaveCount(2)
    await expect(visitas.filter({ hasText: 'ver a escala' })).toContainText('Saída não registrada')
    const primeira = visitas.filter({ hasText: 'corrigir um telefone' })
    // The 2 at the end of the row matches the phone and the invoice; entry and exit are not in it.
    await expect(primeira).toContainText(/1 min.*2$/)
    await primeira.click()
    await expect(equipe.getByText(/Telefone: /)).toBeVisible()

    const admin = await abrir('admin', `/app/logs?quemUid=${conta.uid}`)
    const daEquipe = admin.getByRole('row').filter({ hasText: 'Suporte do dono' })
    // The client's administrator sees the five records one by one, under the support label and not
    // the team's e-mail.
    await expect(daEquipe).toHaveCount(5)
    await expect(daEquipe.filter({ hasText: 'Mariana Lima' })).toContainText('funcionarios')
    await expect(daEquipe.filter({ hasText: 'Cancelamento' })).toContainText('faturas')
  },
)
