/*
 * Walks through sending in a browser with Playwright, in three journeys: a contract signed by
 * three people in turn, a text template on a phone, and a 40-page PDF template that is sent and
 * then duplicated. Test data is read or written directly in the server's database, the screens are
 * driven by their accessible names, and the saved envelope is compared at the end. Steps inside a
 * journey depend on the state left by the previous ones, so their order matters. Changing a
 * visible text in the screens can break these searches.
 */
import { PDF, PdfArray, PdfDict, PdfName, PdfString } from '@libpdf/core'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { escolher, navegar, riscar } from '../../../ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '../../../ferramentas/percursos/percurso'
import { configParaEnvio } from '../ajustes/config'
import { assinarDigitando, concluir, confirmarCodigo } from '../assinar/paraPercursos'
import type { AssinaturaBaixar, Atende } from '../contratos'
import { modeloEmBranco } from '../modelos/modelo'
import type { Envelope } from '../tipos'

const percurso = percursoComCorreio.extend({
  // Keeps the mail variables and fixes the public address, so the links in the letters have a
  // known host that the first journey can match and redirect.
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})

/**
 * A signature line as it appears in contracts. Printed just above each name, it gives the
 * automatic placement something to find.
 */
const LINHA = '________________________________________'
const TESTEMUNHA = 'Otávio Prates'

const arquivo = (name: string, bytes: Uint8Array) => ({ name, mimeType: 'application/pdf', buffer: Buffer.from(bytes) })
/**
 * The exact match keeps similar labels apart: "Pessoa de fora" doesn't match "+ Pessoa de fora".
 * It has no effect when the name is a regular expression.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })

const EMPRESA = 'Maré Clara Serviços de Limpeza e Portaria Ltda.'

/**
 * Matches only the path, without the host, so the result can be opened directly on the test
 * server. Having no g flag, it keeps no position between calls to test and exec.
 */
const CAMINHO_DO_LINK = /\/assinatura\/demonstracao\/\w{48}/

async function dizerQuemE(pagina: Page, nome: string): Promise<void> {
  await botao(pagina, 'Escolher quem é Colaborador').click()
  await pagina.getByRole('combobox', { name: 'Colaborador' }).click()
  await pagina.getByLabel('Buscar na lista').fill(nome)
  // The name must open the option and be followed by the dash, so a person whose name merely
  // contains the text isn't chosen.
  await pagina.getByRole('option', { name: new RegExp(`^${nome} —`) }).click()
  // Waits until the choice has been taken in before the journey moves on.
  await expect(pagina.getByText('falta dizer quem é')).toBeHidden()
}

/**
 * Gives the same PDF with a password required to open it.
 */
async function comSenha(bytes: Uint8Array): Promise<Uint8Array> {
  const pdf = await PDF.load(bytes)
  pdf.setProtection({ userPassword: 'segredo' })
  return pdf.save()
}

async function comCamadaEscondida(bytes: Uint8Array): Promise<Uint8Array> {
  const pdf = await PDF.load(bytes)
  // The layer is registered as an object of its own so that the list of layers and the list of
  // hidden ones point to the same reference.
  const camada = pdf.register(PdfDict.of({ Type: PdfName.of('OCG'), Name: PdfString.fromString('Cláusula 9') }))
  const escondida = PdfDict.of({ OFF: PdfArray.of(camada) })
  pdf.getCatalog().set('OCProperties', PdfDict.of({ OCGs: PdfArray.of(camada), D: escondida }))
  return pdf.save()
}

percurso(
  'um contrato vai ao colaborador, ao responsável pela empresa e a uma testemunha, um depois do outro, e só o PDF final é reconhecido',
  async ({ abrir, servidor, smtp, nuvemDe }) => {
    const ficha = (await servidor.meios.banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
    // Four lines for each person: two blank ones, the signature line and the name. Three people
    // give the three places expected later.
    const linhas = [ficha.nome, QUEM_ENTRA.admin.nome, TESTEMUNHA].flatMap(nome => ['', '', LINHA, nome])
    const contrato = new Uint8Array(
      pdfDeExemplo(['CONTRATO DE TRABALHO', '', 'As partes ajustam o que segue.', ...linhas]),
    )

    const rh = await abrir('rh', '/app/assinaturas')
    await botao(rh, 'Novo documento').click()
    // Four files go in with one choice: one with a password, one cut at half its bytes, one with a
    // hidden layer and one whole. The first three must be refused by name without holding back the
    // fourth.
    await rh
      .getByLabel('Arquivos do documento')
      .setInputFiles([
        arquivo('trancado.pdf', await comSenha(contrato)),
        arquivo('cortado.pdf', contrato.slice(0, contrato.length / 2)),
        arquivo('camadas.pdf', await comCamadaEscondida(contrato)),
        arquivo('contrato_de_trabalho.pdf', contrato),
      ])
    await expect(rh.getByText('"trancado.pdf" está protegido com senha')).toBeVisible()
    await expect(rh.getByText('"cortado.pdf" veio pela metade')).toBeVisible()
    await expect(rh.getByText('"camadas.pdf" tem camadas escondidas')).toBeVisible()
    // A count of one shows that the refused files didn't enter the list.
    await expect(rh.getByText('1 página ·')).toHaveCount(1)
    // The title was suggested from contrato_de_trabalho.pdf, with the extension gone and the
    // underscores turned into spaces.
    await expect(rh.getByLabel('Título do documento')).toHaveValue('contrato de trabalho')
    // Lido, o arquivo ainda está a caminho do servidor, e até lá não se continua.
    await expect(rh.getByText('pronto', { exact: true })).toBeVisible()
    await rh.getByRole('radio', { name: /^Contrato/ }).check()
    await botao(rh, 'Continuar').click()

    await rh.getByRole('radio', { name: 'Um depois do outro' }).click()
    await botao(rh, 'Continuar').click()
    // The Contrato type brings the company's signature along, and nobody was chosen for it yet, so
    // the step holds and says what is missing.
    await expect(rh.getByText('Escolha quem assina pela empresa, ou tire a assinatura dela.')).toBeVisible()
    await botao(rh, '+ Colaborador').click()
    await rh.getByRole('combobox', { name: 'Colaborador' }).click()
    await rh.getByLabel('Buscar na lista').fill(ficha.nome)
    await rh.getByRole('option', { name: new RegExp(`^${ficha.nome} —`) }).click()
    await escolher(rh, 'Setor que assina pela empresa', 'Diretoria (1 responsável)')
    await rh.getByRole('combobox', { name: 'Responsável que assina pela empresa' }).click()
    await rh.getByRole('option', { name: new RegExp(QUEM_ENTRA.admin.nome) }).click()
    await botao(rh, 'Adicionar').click()
    await botao(rh, '+ Pessoa de fora').click()
    await rh.getByRole('textbox', { name: 'Nome', exact: true }).fill(TESTEMUNHA)
    await rh.getByRole('textbox', { name: 'E-mail' }).fill('otavio@fora.example')

    // Quem salta para a revisão passa pelos campos, onde cada um já tem a sua linha.
    await botao(rh, '4. Revisar e enviar').click()
    // Three places, one for each signature line written into the PDF.
    await expect(rh.getByText('Encontramos 3 lugares de assinatura e já posicionamos — confira.')).toBeVisible()
    await botao(rh, 'Continuar').click()
    await expect(rh.getByText('1 arquivo · 1 página · 3 campos posicionados')).toBeVisible()
    await botao(rh, 'Enviar para assinatura').click()
    await expect(rh.getByText('Documento enviado.')).toBeVisible()
    // Only the first person is notified at this point, because the others wait for their turn.
    await expect(rh.getByText('Enviado por e-mail')).toHaveCount(1)

    const [carta] = smtp.cartas.filter(({ assunto }) => assunto.includes('contrato de trabalho'))
    expect(carta?.texto).toMatch(/https:\/\/sistema\.example\/assinatura\/demonstracao\/\w{48}/)
    await rh.getByRole('link', { name: 'Voltar à lista' }).click()
    await expect(rh.getByRole('row', { name: /contrato de trabalho/ })).toContainText('0/3')

    const [enviado] = await servidor.meios.banco.buscar<Envelope>(`${RAIZ}/assinaturas`, {
      filtros: [['titulo', '==', 'contrato de trabalho']],
    })
    // The list order becomes ordem 1, 2 and 3. The company's person is reached through the panel,
    // and that is why the journey later looks for that link on a page and not in a letter.
    expect(enviado?.signatarios?.map(({ nome, ordem, canalDoLink }) => [nome, ordem, canalDoLink])).toEqual([
      [ficha.nome, 1, 'email'],
      [QUEM_ENTRA.admin.nome, 2, 'painel'],
      [TESTEMUNHA, 3, 'email'],
    ])
    // Three distinct ids mean that each signatory got a field of their own.
    expect(new Set(enviado?.campos?.map(({ signatarioId }) => signatarioId)).size).toBe(3)
    // A new document must start empty, with nothing left over from the one just sent.
    await navegar(rh, '/app/assinaturas?novo=1')
    await expect(rh.getByLabel('Título do documento')).toHaveValue('')

    const linkDe = async (email: string) => {
      // Takes the latest letter to that address that has a signing link, skipping letters without
      // one.
      const dela = () => smtp.cartas.findLast(({ para, texto }) => para.includes(email) && CAMINHO_DO_LINK.test(texto))
      // The letter goes out only after the previous person has finished, so it may take a moment
      // to arrive.
      await expect.poll(dela).toBeTruthy()
      return CAMINHO_DO_LINK.exec(dela()!.texto)![0]
    }
    const celular = await abrir('ninguem', CAMINHO_DO_LINK.exec(carta!.texto)![0], CELULAR)
    await confirmarCodigo(celular, smtp)
    await celular.getByRole('button', { name: 'Assinar aqui' }).last().click()
    await celular.getByRole('dialog').getByRole('button', { name: 'Desenhar com o dedo' }).click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    await botao(celular, 'Usar').click()
    await concluir(celular, ficha.cpf)

    const admin = await abrir('admin', '/app/minhas-assinaturas')
    // O endereço que vai nas cartas não existe aqui: é este servidor que responde por ele.
    await admin.context().route('https://sistema.example/**', rota => {
      // Keeps the path and swaps the host for that of the running server.
      const { pathname } = new URL(rota.request().url())
      return rota.fulfill({ status: 302, headers: { location: servidor.endereco + pathname } })
    })
    // The wait is set up before the click; set up afterwards, it could miss the popup.
    const chegada = admin.waitForEvent('popup')
    const titulo = admin.getByRole('heading', { name: 'contrato de trabalho', exact: true })
    const dele = admin.getByRole('listitem').filter({ has: titulo })
    await dele.getByRole('link', { name: 'Assinar agora' }).click()
    await assinarDigitando(await chegada, smtp)
    // The witness comes after the admin has signed, since linkDe waits for a letter that depends
    // on that turn.
    await assinarDigitando(await abrir('ninguem', await linkDe('otavio@fora.example')), smtp)

    const ler = () => servidor.meios.banco.ler<Envelope>(`${RAIZ}/assinaturas/${enviado!.id}`)
    // The envelope is read again until it is concluded, with up to 30 seconds for the closing work
    // after the last signature.
    await expect.poll(async () => (await ler())?.situacao, { timeout: 30_000 }).toBe('concluido')
    const { final, codigoVerificacao } = (await ler())!
    const baixar = noServidor<Atende<AssinaturaBaixar>>('assinaturaBaixar', { nuvem: await nuvemDe('rh') })
    const { url } = await baixar({ caminho: final!.caminho })
    // The returned url is relative to the server, so its address is put in front.
    const bytes = Buffer.from(await (await fetch(servidor.endereco + url)).arrayBuffer())
    const pagina = await abrir('ninguem', `/v/${codigoVerificacao}`)
    const conferir = (buffer: Buffer) =>
      pagina.getByLabel('Arquivo para conferir').setInputFiles({ name: 'f.pdf', mimeType: 'application/pdf', buffer })
    await conferir(bytes)
    await expect(pagina.getByText('É o documento final, sem nenhuma mudança')).toBeVisible()
    // Flips a single bit and keeps the length: a byte worth 48 becomes 49. That small change must
    // be enough for the file not to be recognised.
    bytes[100]! ^= 1
    await conferir(bytes)
    await expect(pagina.getByText('Este arquivo não é o deste documento')).toBeVisible()
  },
)

percurso('no celular, um modelo de texto vira o documento de quem o recebe', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const ficha = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-061`))!
  const config = configParaEnvio()
  // The marks are filled from different places: name and CPF from the person, o_que_recebi typed
  // by hand, and the company from the ficha or from a choice on the screen.
  const texto = {
    titulo: 'Termo de {{nome}}',
    corpo: 'Eu, {{nome}}, CPF {{cpf}}, recebi {{o_que_recebi}} da {{empresa}}.\n\n{{data}}',
  }
  const modelo = modeloEmBranco('texto', config, 'RH')
  // Each role is set to livre, so the journey can fill it first with an outsider and later with a
  // colaborador.
  const papeis = modelo.papeis.map(papel => ({ ...papel, origem: 'livre' }))
  // The last part of this path is the id that the page receives in the modelo parameter.
  await banco.gravar(`${RAIZ}/assinaturas_modelos/termo-do-percurso`, {
    ...modelo,
    nome: 'Termo do percurso',
    texto,
    papeis,
  })

  const rh = await abrir('rh', '/app/assinaturas?novo=1&modelo=termo-do-percurso', CELULAR)
  // The label comes from the mark {{o_que_recebi}} in the text, with the underscores turned into
  // spaces.
  await rh.getByLabel('O que recebi').fill('duas camisas')
  await botao(rh, 'Continuar').click()
  // De quem é de fora, nenhuma ficha diz a empresa.
  await botao(rh, 'Pessoa de fora').click()
  await rh.getByRole('textbox', { name: 'Nome', exact: true }).fill('Rui Prates')
  await rh.getByRole('textbox', { name: 'E-mail' }).fill('rui@fora.example')
  await rh.getByRole('textbox', { name: 'CPF' }).fill('529.982.247-25')
  await botao(rh, 'Continuar').click()
  // The missing value is announced by its mark; the journey goes back, chooses the company and
  // tries again.
  await expect(rh.getByText('faltou {{empresa}}')).toBeVisible()
  await botao(rh, 'Voltar').click()
  await escolher(rh, 'Empresa que aparece no documento', EMPRESA)
  await botao(rh, 'Continuar').click()
  await botao(rh, 'Continuar').click()
  await expect(rh.getByText('O documento já saiu com o lugar de assinatura de quem assina')).toBeVisible()
  await botao(rh, 'Voltar').click()
  // Changing the recipient changes the text as well, so the paper has to be made again with the
  // new person's place.
  await botao(rh, 'Tirar Rui Prates').click()
  await dizerQuemE(rh, ficha.nome)
  await rh.getByText('Código, provas e rubrica').click()
  await botao(rh, 'Continuar').click()
  await expect(rh.getByText('O documento já saiu com o lugar de assinatura de quem assina')).toBeVisible()
  // O papel fica igual, mas o lugar era da pessoa que saiu da lista.
  await botao(rh, 'Voltar').click()
  await botao(rh, `Tirar ${ficha.nome}`).click()
  await dizerQuemE(rh, ficha.nome)
  await botao(rh, 'Continuar').click()
  await expect(rh.getByText('O documento já saiu com o lugar de assinatura de quem assina')).toBeVisible()
  await botao(rh, 'Continuar').click()
  await botao(rh, 'Enviar para assinatura').click()
  await expect(rh.getByText('Documento enviado.')).toBeVisible()
  // Searching by this title also proves that {{nome}} was filled with the final person and not
  // with the outsider who was removed.
  const [enviado] = await banco.buscar<Envelope>(`${RAIZ}/assinaturas`, {
    filtros: [['titulo', '==', `Termo de ${ficha.nome}`]],
  })
  // An array inside toMatchObject must have the same length, so exactly one field is accepted:
  // none left from the people who were removed.
  expect(enviado).toMatchObject({ modeloId: 'termo-do-percurso', campos: [{ tipo: 'assinatura' }] })
})

percurso(
  'no celular, um modelo em PDF de 40 páginas vai até o fim, e a cópia do documento também',
  async ({ abrir, servidor }) => {
    const { banco, arquivos } = servidor.meios
    const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-062`))!
    const pdf = PDF.create()
    // Only page 40 is rotated, and it is the page that holds the field, so the journey covers a
    // rotated page as well.
    for (let n = 1; n <= 40; n++)
      pdf.addPage({ size: 'a4', rotate: n === 40 ? 90 : 0 }).drawText(`Página ${n}`, { x: 60, y: 700 })
    const caminho = `${RAIZ}/assinaturas/modelos/percurso/adesao.pdf`
    await arquivos.guardar({ caminho, bytes: await pdf.save() })
    // Belongs to a role and to the template's own document id. On sending, the role becomes a
    // person and the document id becomes that of the new envelope, while page and position must
    // stay as they are.
    const campo = {
      id: 'k',
      documentoId: 'adesao',
      papelId: 'p1',
      pagina: 40,
      tipo: 'assinatura',
      x: 0.1,
      y: 0.6,
      w: 0.3,
      h: 0.1,
    }
    await banco.gravar(`${RAIZ}/assinaturas_modelos/adesao`, {
      ...modeloEmBranco('pdf', configParaEnvio(), 'RH'),
      nome: 'Adesão do percurso',
      pdf: { caminho, paginas: 40, hash: '' },
      campos: [{ ...campo, rotulo: null, obrigatorio: true }],
    })
    // The title is never typed in this journey: it comes from the template's name, and the copy
    // keeps it, so one search finds both envelopes.
    const enviados = () =>
      banco.buscar<Envelope>(`${RAIZ}/assinaturas`, { filtros: [['titulo', '==', 'Adesão do percurso']] })

    const rh = await abrir('rh', '/app/assinaturas?novo=1&modelo=adesao', CELULAR)
    await expect(rh.getByText('40 páginas ·')).toBeVisible()
    await expect(rh.getByText('pronto', { exact: true })).toBeVisible()
    await botao(rh, 'Continuar').click()
    await dizerQuemE(rh, nome)
    await botao(rh, 'Continuar').click()
    // The field for role p1 now carries the name of the chosen person.
    await expect(rh.getByRole('button', { name: `Assinatura de ${nome}` })).toBeVisible()
    await botao(rh, 'Continuar').click()
    await expect(rh.getByText('1 arquivo · 40 páginas · 1 campo posicionado')).toBeVisible()
    // A double click must still create a single envelope; the count at the end depends on it.
    await botao(rh, 'Enviar para assinatura').dblclick()
    await expect(rh.getByText('Documento enviado.')).toBeVisible()

    await rh.getByRole('link', { name: 'Acompanhar o documento' }).click()
    await botao(rh, 'Mais ações do documento').click()
    await rh.getByRole('menuitem', { name: 'Duplicar' }).click()
    // A copied file shows its origin in place of the page count, so the 40 pages are checked only
    // in the review.
    await expect(rh.getByText('copiado do documento original')).toBeVisible()
    await expect(rh.getByText('pronto', { exact: true })).toBeVisible()
    await botao(rh, '4. Revisar e enviar').click()
    await expect(rh.getByText('1 arquivo · 40 páginas · 1 campo posicionado')).toBeVisible()
    await botao(rh, 'Enviar para assinatura').click()
    await expect(rh.getByText('Documento enviado.')).toBeVisible()

    const feitos = await enviados()
    // One from the double click and one from the copy; a repeated sending would make three.
    expect(feitos).toHaveLength(2)
    // In both envelopes the field keeps its page and position and points to that envelope's own
    // document, not to the id used in the template.
    for (const { campos, documentos } of feitos)
      expect(campos).toMatchObject([{ pagina: 40, x: 0.1, y: 0.6, documentoId: documentos![0]!.id }])
  },
)
