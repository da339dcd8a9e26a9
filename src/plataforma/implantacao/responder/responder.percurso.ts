/*
 * Drives a browser through the public form as two people sharing one link. Ana opens a protected
 * area with an e-mailed code, imports a sheet, loses the network, reloads and sees her rows sent
 * once the signal is back; Bia then answers a question that Ana has just changed and brings her
 * own text back. The steps build on each other: the client typed first is the one the imported
 * rows refer to. Results are read from the database as well as from the screen.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { cortarRede, escolher } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { caminhoDaResposta, type RespostaDaPergunta } from '../colecoes'
import { abrirLinkDeTeste, comecarImplantacao } from '../paraTestes'

const percurso = percursoComCorreio
percurso.describe.configure({ timeout: 180_000 })

const ORG = 'aurora'
const ANA = { nome: 'Ana Prado', email: 'ana@aurora.example' }
const BIA = { nome: 'Bia Reis', email: 'bia@aurora.example' }
/**
 * Garagem writes the client without accent or capitals and still matches Condomínio Sol; Recepção
 * names a client that was not added. That is why three rows give one warning and only two lines to
 * put in the list.
 */
const POSTOS = `Nome do posto;Cliente;CEP;Rua;Cidade;UF
Portaria;Condomínio Sol;20040-002;Rua A;Rio de Janeiro;RJ
Garagem;condominio sol;20040-002;Rua A;Rio de Janeiro;RJ
Recepção;Condomínio Lua;20040-002;Rua B;Rio de Janeiro;RJ`

const botao = (onde: Pick<Page, 'getByRole'>, name: string) => onde.getByRole('button', { name, exact: true })
const area = (pagina: Page, name: RegExp) => pagina.getByRole('radio', { name }).click()
const pergunta = (pagina: Page, name: string) => pagina.getByRole('region', { name })

async function apresentar(pagina: Page, { nome, email }: typeof ANA): Promise<void> {
  await pagina.getByLabel('Seu nome').fill(nome)
  await pagina.getByLabel('Seu e-mail').fill(email)
  await pagina.keyboard.press('Enter')
}

percurso(
  'duas pessoas respondem pelo link, e nada se perde sem sinal nem por cima da outra',
  async ({ abrir, servidor, smtp }) => {
    const { meios } = servidor
    await comecarImplantacao(meios, ORG, 'Aurora Serviços')
    // Ana is the link's responsavel so that her address can receive the code.
    const doLink = { responsavel: { ...ANA, whatsapp: '' } }
    const endereco = `/implantacao/${await abrirLinkDeTeste(meios, ORG, 'unificado', doLink)}`
    const ler = (id: string) => meios.banco.ler<RespostaDaPergunta>(caminhoDaResposta(ORG, id))

    const ana = await abrir('ninguem', endereco, { ...CELULAR, ...ABRE_SEM_REDE })
    await apresentar(ana, ANA)

    // A área com CPF só abre com o código que chega ao e-mail.
    await area(ana, /^Operação/)
    await botao(ana, 'Mandar o código').click()
    // Gives an empty string until the letter arrives, which lets the poll below wait for it. It
    // reads the first letter addressed to Ana, so it suits a run with a single code.
    const codigo = () => {
      const carta = smtp.cartas.find(({ para }) => para.includes(ANA.email))
      return /\b\d{6}\b/.exec(carta?.texto ?? '')?.[0] ?? ''
    }
    await expect.poll(codigo).not.toBe('')
    // Ir ao e-mail, num telefone com pouca memória, recarrega a página.
    await ana.reload()
    await ana.getByLabel('Código de 6 números').fill(codigo())
    await botao(ana, 'Confirmar').click()

    const clientes = pergunta(ana, 'Clientes atendidos')
    await botao(clientes, 'Adicionar').click()
    await clientes.getByLabel('Nome do cliente').fill('Condomínio Sol')
    await escolher(ana, 'O cliente é', 'Empresa ou condomínio')
    await expect(clientes.getByText('Salvo às')).toBeVisible()

    // A planilha é lida com sinal, e entra sem ele; a página recarregada espera, e manda tudo.
    const postos = pergunta(ana, 'Postos de trabalho')
    await botao(postos, 'Importar planilha').click()
    await ana.getByLabel('Planilha: Postos de trabalho').setInputFiles({
      name: 'postos.csv',
      mimeType: 'text/csv',
      buffer: Buffer.from(POSTOS),
    })
    await expect(ana.getByText('"Condomínio Lua" não está na outra lista.')).toBeVisible()
    // The warning just seen shows that the sheet has been read, so cutting the network here cannot
    // interrupt the reading.
    await cortarRede(ana)
    await botao(ana, 'Pôr 2 linhas na lista').click()
    await expect(postos.getByText('A resposta está guardada neste aparelho')).toBeVisible()
    await ana.reload()
    await expect(ana.getByText('Sem conexão. O formulário abre assim que o sinal voltar')).toBeVisible()
    await ana.context().setOffline(false)
    await expect(postos.getByText('Garagem')).toBeVisible()
    // The row on the screen does not prove that the server has it, so the stored answer is polled
    // until both rows are there.
    await expect.poll(() => ler('postos')).toMatchObject({ valor: { itens: { length: 2 } }, por: ANA })

    // As duas mudam a mesma resposta: a segunda vê a da primeira, e pode trazer a sua de volta.
    const bia = await abrir('ninguem', `${endereco}?area=fiscal`, CELULAR)
    await apresentar(bia, BIA)
    const daBia = pergunta(bia, 'Contador responsável')
    // Bia's page must hold the old answer before Ana saves; opened later, it would start from
    // Ana's version and there would be no conflict.
    await expect(daBia).toBeVisible()
    await area(ana, /^Fiscal/)
    await ana.getByLabel('Nome do contador').fill('Rui Lima')
    await expect(pergunta(ana, 'Contador responsável').getByText('Salvo às')).toBeVisible()
    await bia.getByLabel('Nome do contador').fill('Davi Nunes')
    await expect(daBia.getByText('Ana Prado mudou esta resposta às')).toBeVisible()
    await expect(bia.getByLabel('Nome do contador')).toHaveValue('Rui Lima')
    await botao(daBia, 'Usar a minha resposta').click()
    // The choice has to replace the stored name and its author, not just the text in the field.
    await expect.poll(() => ler('contador')).toMatchObject({ valor: { valores: { nome: 'Davi Nunes' } }, por: BIA })

    // O que falta para terminar a área leva à pergunta.
    await botao(bia, 'Terminei esta área').click()
    // The accountant is answered by now, so the question offered is the required one still open.
    await expect(botao(bia, 'Tributos de cada empresa')).toBeVisible()
  },
)
