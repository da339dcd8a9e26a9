/*
 * Walks through signing from end to end with Playwright, against a test server with mail and a
 * fake camera. The helpers build small PDFs, store them as drafts of the HR user and create an
 * envelope, whose links the scenarios then open. The first scenario covers a contract signed in
 * turn by two people, with page reloads and an expired confirmation in between; the second covers
 * a time sheet answered with a selfie and marked days. Steps build on the state left by the ones
 * before, so their order cannot be changed freely.
 */
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Nuvem } from '@nuvem/cliente/nuvem'
import { expect, mergeTests, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { pdfComObjetos } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { percursoComCamera } from '../../../ferramentas/percursos/cameraFalsa'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { riscar } from '../../../ferramentas/percursos/gestos'
import { CELULAR, RAIZ } from '../../../ferramentas/percursos/percurso'
import type { AssinaturaCriar, Atende } from '../contratos'
import type { CampoDeAssinatura, PedidoDeEnvelope, SignatarioDoPedido } from '../tipos'
import { confirmarCodigo, continuar } from './paraPercursos'

/**
 * Each inner list is one sheet and each string one line of it. The lines enter the PDF unescaped,
 * so a parenthesis or a backslash in them would break the drawing. The first scenario also expects
 * these same texts from the accessibility tree.
 */
const CONTRATO = [
  ['CONTRATO DE TRABALHO', 'Entre a empresa e o colaborador fica ajustado o que segue:'],
  ['1. O colaborador exerce a função de vigilante.', '2. A escala é de 12 horas de trabalho por 36 de descanso.'],
  ['3. Este contrato vale por um ano.'],
]

/** Cada folha com as suas linhas. */
function pdfDeFolhas(folhas: readonly string[][]): Uint8Array {
  // Objects 1 to 3 are the catalog, the page list and the font; from there each sheet takes two,
  // the page at 4 + 2i and its content at 5 + 2i. Three sheets give pages 4, 6 and 8. An object
  // inserted before them shifts these numbers.
  const paginas = folhas.map((_, i) => `${4 + 2 * i} 0 R`)
  return pdfComObjetos([
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${paginas.join(' ')}] /Count ${folhas.length} >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...folhas.flatMap((linhas, i) => {
      // The first line starts at height 760 and T* goes down 28 for each one after it, so the
      // second sits at 732. The Length further down counts characters, which holds only while each
      // is written as one byte.
      const desenho = `BT /F1 16 Tf 28 TL 60 760 Td ${linhas.map(linha => `(${linha}) Tj T*`).join(' ')} ET`
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${5 + 2 * i} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${desenho.length} >>\nstream\n${desenho}\nendstream`,
      ]
    }),
  ])
}

/** Uma folha toda escura, em JPEG 2000, como a gravam muitos scanners. */
const ESCURA = atob(
  '/0//UQApAAAAAAAQAAAAEAAAAAAAAAAAAAAAEAAAABAAAAAAAAAAAAABBwEB/1IADAAAAAEAAAQEAAH/XAAEQED/kAAKAAAAAAAqAAH/k8+0ZBFQVK/fR7K3AAAAAGEhL/hp2AAAAAMJCX//2Q==',
)
/**
 * A page with an image stretched over its 595 by 842 and no text at all, so it has nothing to read
 * aloud. The Length of 32 is the exact size of the drawing instruction and has to follow any
 * change to it.
 */
const DIGITALIZADO = pdfComObjetos([
  '<< /Type /Catalog /Pages 2 0 R >>',
  '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
  '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /XObject << /Folha 5 0 R >> >> >>',
  '<< /Length 32 >>\nstream\nq 595 0 0 842 0 0 cm /Folha Do Q\nendstream',
  `<< /Type /XObject /Subtype /Image /Width 16 /Height 16 /ColorSpace /DeviceGray /BitsPerComponent 8 /Filter /JPXDecode /Length ${ESCURA.length} >>\nstream\n${ESCURA}\nendstream`,
])

/**
 * The given data is spread last and wins over the defaults; a test names only what matters to it.
 */
const pessoa = (dados: Partial<SignatarioDoPedido>): SignatarioDoPedido => ({
  id: 'p',
  nome: '',
  cpf: null,
  email: null,
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'link',
  funcionarioId: null,
  rubricarTodas: false,
  ...dados,
})

/**
 * By default a field is a required signature on page 1 of the contract; position and size are
 * overridden one by one, so the ones left out keep these values.
 */
const campo = (id: string, signatarioId: string, dados: Partial<CampoDeAssinatura>): CampoDeAssinatura => ({
  id,
  signatarioId,
  documentoId: 'contrato',
  pagina: 1,
  tipo: 'assinatura',
  x: 0.1,
  y: 0.6,
  w: 0.35,
  h: 0.06,
  rotulo: null,
  obrigatorio: true,
  ...dados,
})

/**
 * The path belongs to the HR user, so the connection passed in has to be that user's. The result
 * has the shape of an entry in the request's document list.
 */
async function guardarRascunho(nuvem: Nuvem, nome: string, bytes: Uint8Array) {
  const rascunhoCaminho = `${RAIZ}/assinaturas/rascunhos/${QUEM_ENTRA.rh.uid}/${nome}`
  const pdf = new Blob([new Uint8Array(bytes)], { type: 'application/pdf' })
  await guardarArquivo(referenciaDeArquivo({ nuvem }, rascunhoCaminho), pdf)
  return { rascunhoCaminho, nome }
}

/**
 * The contract is stored and placed first, before the other documents. The given data replaces
 * whole keys: passing documentos there would drop the contract, and passing origem replaces all of
 * it.
 */
async function enviar(
  nuvem: Nuvem,
  dados: Partial<PedidoDeEnvelope> & Pick<PedidoDeEnvelope, 'titulo'>,
  outros: PedidoDeEnvelope['documentos'] = [],
) {
  const contrato = await guardarRascunho(nuvem, 'contrato.pdf', pdfDeFolhas(CONTRATO))
  return noServidor<Atende<AssinaturaCriar>>('assinaturaCriar', { nuvem })({
    chave: 'percurso',
    pedido: {
      pasta: '',
      modo: 'assinatura',
      ordem: 'paralela',
      mensagem: 'Qualquer dúvida, fale com o RH.',
      prazoDias: 10,
      lembreteACadaDias: 0,
      documentos: [contrato, ...outros],
      signatarios: [],
      campos: [],
      origem: { tipo: 'avulso' },
      ...dados,
    },
  })
}

/** De 0, preto, a 255; a folha por desenhar ainda não tem cor. */
const meioDaFolha = (pagina: Page, documento: string) =>
  pagina
    .getByRole('region', { name: documento })
    .locator('canvas')
    .evaluate((tela: HTMLCanvasElement) => {
      // One pixel from the middle is enough, and its red channel tells the tone of a grey sheet.
      // An untouched canvas reads as 0 in all four channels, which would pass for black; the alpha
      // tells the two apart.
      const [cor = 0, , , opaco] = tela.getContext('2d')!.getImageData(tela.width / 2, tela.height / 2, 1, 1).data
      return opaco ? cor : 255
    })

/** O texto da página, pela ordem em que o navegador o dá a um leitor de tela. */
async function oQueSeOuve(pagina: Page): Promise<string[]> {
  // The DevTools protocol exists only in Chromium, so this needs that browser.
  const cdp = await pagina.context().newCDPSession(pagina)
  const { nodes } = await cdp.send('Accessibility.getFullAXTree')
  await cdp.detach()
  // The tree comes as a flat list whose nodes name their children by id.
  const porId = new Map(nodes.map(no => [no.nodeId, no]))
  // An ignored node adds no text, but its children are still visited; otherwise whatever sits
  // inside a plain wrapper would be lost.
  const ouvir = ({ ignored, role, name, childIds = [] }: (typeof nodes)[number]): string[] => [
    ...(!ignored && ['image', 'StaticText'].includes(role?.value) ? [name?.value] : []),
    ...childIds.flatMap(id => ouvir(porId.get(id)!)),
  ]
  return ouvir(nodes[0]!)
}

/**
 * The extra minute keeps the jump above a full hour even if the text drops the seconds: 10:00:40
 * plus 61 minutes, cut to 11:01, is still 60 minutes and 20 seconds ahead.
 */
const daquiAUmaHora = (agora: number): string => {
  const depois = agora + 61 * 60_000
  return `${diaNoFuso(depois)} ${horaDoInstante(depois)}`
}

percursoComCorreio(
  'no celular, o colaborador confirma o código, assina com o dedo e responde; a testemunha digita o nome',
  async ({ abrir, servidor, nuvemDe, smtp, irPara }) => {
    const ficha = (await servidor.meios.banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
    const nuvem = await nuvemDe('rh')
    const digitalizado = await guardarRascunho(nuvem, 'digitalizado.pdf', DIGITALIZADO)
    // The witness comes second in a sequential envelope. The collaborator's fields do not overlap:
    // the signature spans 0.1 to 0.45 across and the RG 0.55 to 0.9, while the date starts at
    // 0.68, below the signature's end at 0.66.
    const contrato: Parameters<typeof enviar>[1] = {
      titulo: 'Contrato de trabalho',
      ordem: 'sequencial',
      signatarios: [
        pessoa({ id: 'colaborador', nome: ficha.nome, funcionarioId: ficha.id, fatores: ['cpf'] }),
        pessoa({ id: 'testemunha', nome: 'Rui Costa', email: 'rui@fora.example', ordem: 2 }),
      ],
      campos: [
        campo('assina', 'colaborador', {}),
        campo('visto', 'colaborador', { tipo: 'visto', x: 0.7, y: 0.9, w: 0.2, h: 0.05 }),
        campo('data', 'colaborador', { tipo: 'data', y: 0.68, h: 0.03 }),
        campo('rg', 'colaborador', { tipo: 'texto', x: 0.55, h: 0.035, rotulo: 'RG' }),
        campo('testemunha', 'testemunha', { y: 0.8 }),
      ],
    }
    const { envelopeId, links } = await enviar(nuvem, contrato, [digitalizado])

    // Only the path of the link is kept, and abrir opens it on the test server.
    const celular = await abrir('ninguem', new URL(links[0]!.link, servidor.endereco).pathname, CELULAR)
    // Um navegador de há dois anos: as folhas têm de aparecer nele também.
    await celular.addInitScript(() => Reflect.deleteProperty(Map.prototype, 'getOrInsertComputed'))
    // An init script acts only on later page loads, so the page already open has to be loaded
    // again.
    await celular.reload()
    await expect(celular.getByRole('heading', { name: 'Contrato de trabalho' })).toBeVisible()
    await confirmarCodigo(celular, smtp)
    // Quem ouve está na tela que veio, e tem as três folhas antes de rolar até elas.
    await expect(celular.getByRole('heading', { name: 'Contrato de trabalho' })).toBeFocused()
    // Six entries, a page label followed by the text of that sheet, three times over.
    const folhas = CONTRATO.flatMap((linhas, i) => [`Página ${i + 1} de 3`, linhas.join('\n')])
    // The filter drops whatever else the page says; the comparison then demands the six texts in
    // order and without repeats. It polls because the sheets may take a while to have their text.
    await expect.poll(async () => (await oQueSeOuve(celular)).filter(texto => folhas.includes(texto))).toEqual(folhas)
    await expect(
      celular.getByRole('region', { name: 'digitalizado.pdf' }).getByRole('button', { name: 'Abrir o arquivo' }),
    ).toBeVisible()
    await celular.getByRole('button', { name: 'Aumentar a letra' }).click()
    await expect(celular.getByRole('button', { name: 'Assinar aqui' }).last()).toBeEnabled()
    await celular.getByRole('button', { name: 'Ver a folha inteira' }).click()
    await celular.getByRole('button', { name: 'Assinar aqui' }).last().click()
    await celular.getByRole('dialog').getByRole('button', { name: 'Desenhar com o dedo' }).click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    await celular.getByRole('button', { name: 'Usar', exact: true }).click()
    // The count is 3 although the collaborator has four fields: the date is not a stop. The stops
    // come as signature, RG and visto, not in the order of the list above.
    await celular.getByRole('button', { name: 'Próximo lugar (2 de 3)' }).click()
    await celular.getByRole('button', { name: 'Preencher “RG”' }).click()
    await celular.getByLabel('RG (obrigatório)').last().fill('12.345.678-9')
    await celular.getByRole('button', { name: 'Salvar' }).click()
    await celular.getByRole('button', { name: 'Próximo lugar (3 de 3)' }).click()
    await celular.getByRole('button', { name: 'Fazer o visto aqui' }).click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    await celular.getByRole('button', { name: 'Usar', exact: true }).click()
    // A câmera, ou o e-mail, pode fazer um aparelho fraco recarregar a página.
    await celular.reload()
    // Nothing is drawn or typed again after the reload, so the signature, the RG and the visto
    // must come back by themselves for the answer to go through.
    await continuar(celular)
    await expect(celular.getByRole('region', { name: 'A sua resposta' })).toBeFocused()
    // An undrawn sheet counts as 255, so a value under 60 proves that the JPEG 2000 image was
    // really painted.
    await expect.poll(() => meioDaFolha(celular, 'digitalizado.pdf')).toBeLessThan(60)
    // Pressed on purpose before the CPF is filled in, to see the complaint.
    await celular.getByRole('button', { name: 'Assinar o documento' }).click()
    await expect(celular.getByText('Digite o seu CPF completo.')).toBeVisible()
    await celular.getByLabel('O seu CPF').fill(ficha.cpf!)
    await celular.getByLabel('Li o documento inteiro.').check()
    await celular.getByLabel(/Concordo em assinar eletronicamente/).check()
    // Uma hora depois, a confirmação já venceu: outro código, e nada do que fez se perde.
    await irPara(daquiAUmaHora(servidor.agora()))
    // The same button now leads back to the code instead of finishing. After the new code it is
    // pressed once more with no field filled again.
    await celular.getByRole('button', { name: 'Assinar o documento' }).click()
    await expect(celular.getByText(/o que você já preencheu continua aqui/)).toBeVisible()
    await confirmarCodigo(celular, smtp)
    await continuar(celular)
    await celular.getByRole('button', { name: 'Assinar o documento' }).click()
    await expect(celular.getByRole('heading', { name: 'Você assinou o documento' })).toBeVisible()

    // The witness's link is made straight on the server rather than read from the mail. It comes
    // after the collaborator's answer because the envelope is sequential.
    const alvo = `${envelopeId}/testemunha`
    const token = await servidor.meios.links.criar({ ambiente: 'demonstracao', finalidade: 'assinatura', alvo }, 10)
    const testemunha = await abrir('ninguem', `/assinatura/demonstracao/${token}`)
    await confirmarCodigo(testemunha, smtp)
    await testemunha.getByRole('button', { name: 'Assinar aqui' }).last().click()
    await testemunha.getByRole('dialog').getByRole('button', { name: 'Digitar meu nome' }).click()
    await testemunha.getByRole('button', { name: 'Usar esta assinatura' }).click()
    await continuar(testemunha)
    await testemunha.getByLabel('Li o documento inteiro.').check()
    await testemunha.getByLabel(/Concordo em assinar eletronicamente/).check()
    await testemunha.getByRole('button', { name: 'Assinar o documento' }).click()
    // The texts for selando and concluido both begin this way, so the check passes whether or not
    // the sealing has ended.
    await expect(testemunha.getByText(/Todos já responderam/)).toBeVisible()
    // Recarregada, a página continua na última tela.
    await testemunha.reload()
    await expect(testemunha.getByRole('heading', { name: 'Você assinou o documento' })).toBeVisible()
    // The final document may still be in preparation, so the click is repeated for up to 30
    // seconds. Each try starts listening before it clicks, or a quick download could be missed,
    // and gives up after 3 seconds.
    await expect(async () => {
      const chegada = testemunha.waitForEvent('download', { timeout: 3_000 })
      await testemunha.getByRole('button', { name: 'Baixar o documento assinado' }).click()
      await chegada
    }).toPass({ timeout: 30_000 })
  },
)

/**
 * Joins the fixtures of both, so one scenario can receive the camera and the mail together.
 */
const comCameraECorreio = mergeTests(percursoComCamera, percursoComCorreio)

comCameraECorreio(
  'a selfie sai sozinha quando o rosto para no lugar, e o espelho se responde com os dias errados marcados',
  async ({ abrir, servidor, nuvemDe, smtp, camera }) => {
    const nuvem = await nuvemDe('rh')
    // The contract goes along here too, since enviar adds it to each envelope; no fields are
    // placed, so the signature is given outside the sheets.
    const { links } = await enviar(nuvem, {
      titulo: 'Espelho de ponto',
      modo: 'espelho',
      signatarios: [
        pessoa({ id: 'colaborador', nome: 'x', funcionarioId: 'pessoa-060', fatores: ['selfie', 'documento'] }),
      ],
      origem: { tipo: 'espelho-ponto', competencia: '2025-02', funcionarioId: 'pessoa-060' },
    })
    // The camera's device settings come after the phone's and win where they share a key. The
    // permission is granted up front, so no browser prompt stands in the way.
    const celular = await abrir('ninguem', new URL(links[0]!.link, servidor.endereco).pathname, {
      ...CELULAR,
      ...camera.aparelho,
      permissions: ['camera'],
    })
    await confirmarCodigo(celular, smtp)
    await continuar(celular)
    await celular.getByRole('button', { name: 'Tirar a selfie' }).click()
    // Nothing presses a shutter: the picture has to appear by itself, hence the long limit.
    await celular.getByRole('img', { name: 'Uma selfie' }).waitFor({ timeout: 45_000 })
    await celular.getByRole('button', { name: 'Enviar', exact: true }).click()
    await expect(celular.getByText('Recebido')).toBeVisible()

    const documento = { name: 'rg.jpg', mimeType: 'image/jpeg', buffer: await camera.foto('segunda') }
    await celular.getByLabel('Uma foto do seu documento').setInputFiles(documento)
    await celular.getByRole('button', { name: 'Enviar', exact: true }).click()
    // The notice for the selfie stays on the page, so only a count of two proves that the document
    // photo arrived as well.
    await expect(celular.getByText('Recebido')).toHaveCount(2)

    await celular.getByRole('button', { name: 'Digitar meu nome' }).click()
    await celular.getByRole('button', { name: 'Usar esta assinatura' }).click()
    await expect(celular.getByRole('region', { name: 'A sua resposta' })).toBeFocused()
    await celular.getByRole('radio', { name: /com ressalvas/ }).check()
    // The date falls within the 2025-02 period of the request. The start anchor matters: without
    // it, the 13th and the 23rd would match too.
    await celular.getByRole('button', { name: /^3 de fevereiro de 2025/ }).click()
    await celular.getByLabel('O que está errado?').fill('Neste dia entrei às 6h.')
    await celular.getByLabel('Conferi os meus horários neste espelho de ponto.').check()
    await celular.getByLabel(/Concordo em assinar eletronicamente/).check()
    await celular.getByRole('button', { name: 'Enviar a minha resposta' }).click()
    await expect(celular.getByRole('heading', { name: 'As suas ressalvas ficaram registradas' })).toBeVisible()
  },
)
