/*
 * Walks one letter through the whole signing path in a browser, with a captured mailbox. RH sends
 * it to three people, the collaborator and the client sign through links taken from their e-mails,
 * and the company's signer does so from the signed-in panel. The envelope must then reach
 * 'concluido'. The steps depend on each other: the links exist only after the send, and the last
 * check needs all three signatures.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher } from '@ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { assinarDigitando } from '@/assinaturas/assinar/paraPercursos'
import type { Envelope } from '@/assinaturas/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { CartaDeApresentacao } from '../../tipos'

const percurso = percursoComCorreio.extend({
  // Sets a fixed public address for the links, on top of the mail variables. No server answers
  // there, so the admin step below has to redirect it.
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})

/**
 * Matches only the path, so a link can be opened on the test server whatever host the message
 * carries. It has no g flag, so repeated test and exec calls start from the beginning of the text.
 */
const CAMINHO_DO_LINK = /\/assinatura\/demonstracao\/\w{48}/

percurso(
  'uma carta vai assinar: o responsável pela empresa, a pessoa no celular e o cliente, cada um no seu lugar',
  async ({ abrir, servidor, smtp }) => {
    const { banco } = servidor.meios
    const cartas = await banco.buscar<CartaDeApresentacao>(`${RAIZ}/cartas_apresentacao`, {
      filtros: [['situacao', '==', 'emitida']],
    })
    const fichas = await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`, { filtros: [['status', '==', 'Ativo']] })
    const porId = new Map(fichas.map(ficha => [ficha.id, ficha]))
    // Needs a letter not yet sent whose employee is active and has an e-mail, because that address
    // is later used to find the signing link.
    const carta = cartas.find(({ assinatura, funcionarioId }) => !assinatura && porId.get(funcionarioId)?.email)!
    const ficha = porId.get(carta.funcionarioId)!

    const rh = await abrir('rh', `/app/funcionarios?ficha=${ficha.id}&aba=documentos`)
    await rh.getByRole('button', { name: 'Assinatura eletrônica' }).first().click()
    const janela = rh.getByRole('dialog')
    await janela.getByRole('radio', { name: 'Assinatura', exact: true }).click()
    await janela.getByRole('button', { name: '+ Pessoa do cliente' }).click()
    await janela.getByRole('button', { name: '+ Assinatura da empresa' }).click()
    await janela.getByLabel(/^Nome/).fill('Carla Dias')
    await janela.getByRole('button', { name: 'Enviar para assinar' }).click()
    // The first send is meant to be refused: Carla has a name but no contact. The window stays
    // open with what was typed, and the same form is then completed.
    await expect(janela.getByText(/\(Carla Dias\): informe o e-mail ou o celular/)).toBeVisible()
    await janela.getByLabel('E-mail').fill('carla@cliente.example')
    await escolher(rh, 'Setor que assina pela empresa', 'Diretoria (1 responsável)')
    await janela.getByRole('combobox', { name: 'Responsável que assina pela empresa' }).click()
    await rh.getByRole('option', { name: new RegExp(QUEM_ENTRA.admin.nome) }).click()
    await janela.getByRole('button', { name: 'Usar este responsável' }).click()
    await janela.getByRole('button', { name: 'Enviar para assinar' }).click()
    await expect(rh.getByText(/^Carta enviada: .*Carla Dias assina.*Acompanhe em Assinaturas\.$/)).toBeVisible()
    await expect(rh.getByRole('link', { name: 'Enviada para assinar' }).first()).toBeVisible()

    const enviadas = await banco.buscar<Envelope>(`${RAIZ}/assinaturas`, {
      filtros: [
        ['origem.relatorio', '==', 'carta-apresentacao'],
        ['origem.funcionarioId', '==', ficha.id],
      ],
    })
    // The demonstration data may hold other envelopes for this employee, so the one created by the
    // RH user is picked.
    const enviada = enviadas.find(({ criadoPorUid }) => criadoPorUid === QUEM_ENTRA.rh.uid)!
    // One field for each signer: collaborator, client and company.
    expect(enviada.campos).toHaveLength(3)

    const linkDe = async (email: string) => {
      // Searches again on each poll, since the message may arrive late, and takes the latest one
      // that has a link, skipping other mail to the same address.
      const dela = () => smtp.cartas.findLast(({ para, texto }) => para.includes(email) && CAMINHO_DO_LINK.test(texto))
      await expect.poll(dela).toBeTruthy()
      return CAMINHO_DO_LINK.exec(dela()!.texto)![0]
    }
    await assinarDigitando(await abrir('ninguem', await linkDe(ficha.email!), CELULAR), smtp, ficha.cpf)
    await assinarDigitando(await abrir('ninguem', await linkDe('carla@cliente.example')), smtp)

    const admin = await abrir('admin', '/app/minhas-assinaturas')
    // Sends the public address back to the test server, keeping only the path. It is registered on
    // the context so that it also covers the tab opened by the click.
    await admin.context().route('https://sistema.example/**', rota => {
      const { pathname } = new URL(rota.request().url())
      return rota.fulfill({ status: 302, headers: { location: servidor.endereco + pathname } })
    })
    // Starts listening before the click, because a popup opened earlier than the listener would be
    // missed.
    const chegada = admin.waitForEvent('popup')
    const titulo = admin.getByRole('heading', { name: enviada.titulo!, exact: true })
    await admin.getByRole('listitem').filter({ has: titulo }).getByRole('link', { name: 'Assinar agora' }).click()
    await assinarDigitando(await chegada, smtp)

    const ler = () => banco.ler<Envelope>(`${RAIZ}/assinaturas/${enviada.id}`)
    // Polls for up to 30 seconds, as the envelope may close some time after the last signature.
    await expect.poll(async () => (await ler())?.situacao, { timeout: 30_000 }).toBe('concluido')
  },
)
