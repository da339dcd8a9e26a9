/*
 * Walks through the life of an area's sender in the browser, against a test SMTP server. An
 * administrator connects it after a wrong password and sets who receives the cash reserve notice;
 * the routine then runs on three days: with the sender working, with its password refused and with
 * sending turned off. The steps build on each other, as the letters counted and the history read
 * at the end come from the earlier runs.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

const FINANCEIRO = 'financeiro@atalaia.example'
const CAIXA = 'caixa@atalaia.example'

percursoComCorreio.use({
  agora: '2026-11-30 18:00',
  // The address where the test SMTP server listens, the same one typed below as the outgoing
  // server.
  variaveis: ({ smtp }, usar) => usar({ ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' }),
})

percursoComCorreio(
  'o Financeiro ganha o seu remetente; sem a senha, sai pela conta principal; desligado, só sai o teste',
  async ({ abrir, servidor: { meios }, smtp }) => {
    smtp.senhas = { [FINANCEIRO]: 'abcd' }
    // The minimum of 10 ** 12 cents is ten billion reais, so the balance falls below it. The old
    // address is there to show that "Quem recebe" replaces it.
    await meios.banco.mesclar(`${RAIZ}/financeiro_config/caixa`, {
      alertaCaixa: {
        ativo: true,
        saldoMinimoCentavos: 10 ** 12,
        carenciaDeDias: 1,
        emails: ['antigo@atalaia.example'],
      },
    })
    // Each run gets a different day, so that the notice is due again.
    const avisarDaReserva = (dia: string) =>
      meios.rotinas.rodar('avisarDaReserva', 'demonstracao', new Date(`${dia}T10:00:00Z`))
    const daReserva = () => smtp.cartas.filter(({ assunto }) => assunto.includes('abaixo da reserva'))

    const admin = await abrir('admin', '/app/central-comunicacao?aba=remetentes')
    // The last match is taken because a window's button can share its name with one on the page
    // behind.
    const tocar = (nome: string) => admin.getByRole('button', { name: nome, exact: true }).last().click()
    await tocar('Novo remetente')
    await escolher(admin, 'Onde está o e-mail', 'Outro provedor')
    await admin.getByLabel('Endereço').fill(FINANCEIRO)
    // Wrong on purpose: the refusal must leave the window filled in, since afterwards just the
    // password is typed again.
    await admin.getByRole('textbox', { name: 'Senha' }).fill('errada')
    await admin.getByRole('dialog').getByText('Financeiro', { exact: true }).click()
    // Reachable without opening "Avançado", which unfolds by itself for a new sender whose
    // provider has no server.
    await admin.getByLabel('Servidor de saída').fill('127.0.0.1')
    await admin.getByLabel('Porta').fill(String(smtp.porta))
    await tocar('Conectar')
    await expect(admin.getByText('não aceitou o usuário ou a senha').first()).toBeVisible()
    await admin.getByRole('textbox', { name: 'Senha' }).fill('abcd')
    await tocar('Conectar')
    await tocar('Concluir')
    await expect(admin.getByText('Envia: Financeiro')).toBeVisible()

    await admin.getByRole('radio', { name: 'Avisos' }).click()
    await admin.getByLabel('Procurar aviso').fill('reserva')
    await admin.getByRole('button', { name: 'Caixa abaixo da reserva' }).click()
    await admin.getByLabel('Quem recebe').fill(CAIXA)
    await tocar('Gravar')
    await expect(admin.getByText('Ajuste do aviso gravado.')).toBeVisible()

    await avisarDaReserva('2026-12-01')
    // From here on the sender's password is refused, so the second day's letter has to fall back
    // on the main account.
    smtp.senhas = {}
    await avisarDaReserva('2026-12-02')
    // Matching against an array also fixes its length: exactly two letters, the first sent with
    // the area's login.
    expect(daReserva()).toMatchObject([{ usuario: FINANCEIRO, para: [CAIXA] }, { para: [CAIXA] }])
    expect(daReserva()[1]!.de).not.toBe(FINANCEIRO)

    await admin.getByRole('radio', { name: 'Visão geral' }).click()
    await admin.getByText('Enviar e-mails', { exact: true }).click()
    await tocar('Desligar o envio')
    await expect(admin.getByText('Envio de e-mail desligado.')).toBeVisible()
    await avisarDaReserva('2026-12-03')
    // Still two: the third day's run sent nothing.
    expect(daReserva()).toHaveLength(2)
    // Accepted again for the test below, yet "Com erro" still shows, as it comes from the failure
    // recorded on the second day.
    smtp.senhas = { [FINANCEIRO]: 'abcd' }
    await admin.getByRole('radio', { name: 'Remetentes' }).click()
    await expect(admin.getByText('Com erro')).toBeVisible()
    await admin.getByRole('listitem').filter({ hasText: FINANCEIRO }).getByRole('button', { name: 'Testar' }).click()
    await expect(admin.getByText('Teste enviado para admin@')).toBeVisible()
    // The connection test leaves through the area's own account even with sending turned off.
    expect(smtp.cartas.at(-1)).toMatchObject({ usuario: FINANCEIRO, assunto: 'Teste de conexão' })

    const financeiro = await abrir('financeiro', '/app/central-comunicacao?busca=reserva')
    await expect(financeiro.getByText('Histórico de envios')).toBeVisible()
    // The finance user finds both outcomes in the history: the fallback of the second day and the
    // blocked letter of the third.
    await expect(financeiro.getByText('Saiu pela conta principal porque o remetente da área falhou.')).toBeVisible()
    await expect(financeiro.getByText('Desligado', { exact: true })).toBeVisible()
    await navegar(financeiro, '/app/central-comunicacao?dias=30')
    await expect(financeiro.getByText('· Financeiro').first()).toBeVisible()
    // This user's history holds entries of their own area and none from Operações.
    await expect(financeiro.getByText('· Operações')).toHaveCount(0)
  },
)
