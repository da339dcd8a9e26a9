/*
 * Walks two signers of one envelope through a real browser: Ana signs with her certificate file on
 * the page, Rui downloads the PDF, signs it elsewhere and sends it back. The test then waits for
 * the envelope to close, fetches the final file and shows it to the verification page, first
 * intact and then with one bit changed. Certificates and root are made on the spot, and the server
 * gets the root through an environment variable.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect, type Page } from '@playwright/test'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { CELULAR, RAIZ } from '../../../ferramentas/percursos/percurso'
import { codigoQueChegou } from '../assinar/paraPercursos'
import type { AssinaturaBaixar, AssinaturaCriar, Atende } from '../contratos'
import type { Envelope, SignatarioDoPedido } from '../tipos'
import { autoridadeDeTeste, certificadoDaPessoaDeTeste } from './paraTestes'
import { assinadorDaChave, assinarPdf } from './servidor/assinarPdf'

/**
 * One authority issues both certificates, so the single root file written by the fixture below
 * covers them.
 */
const icp = autoridadeDeTeste()
const ana = certificadoDaPessoaDeTeste(icp.intermediaria, 'ANA LIMA', '52998224725')
const rui = certificadoDaPessoaDeTeste(icp.intermediaria, 'RUI COSTA', '11144477735')

const percursoComRaizes = percursoComCorreio.extend<{ raizes: string }>({
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  async raizes({}, usar) {
    const pasta = mkdtempSync(join(tmpdir(), 'raizes-'))
    writeFileSync(join(pasta, 'icp.pem'), icp.raizPem)
    // Playwright resumes after usar once the test and the fixtures that depend on this one are
    // done, so the folder lasts as long as the server may need it.
    await usar(join(pasta, 'icp.pem'))
    rmSync(pasta, { recursive: true })
  },
  // Asking for raizes here makes Playwright write the root file before the variables are handed
  // over. The spread keeps the mail settings.
  variaveis: ({ smtp, raizes }, usar) => usar({ ...smtp.variaveis, GOVERNO_RAIZES: raizes }),
})

/**
 * The cpf must be the one in the person's certificate, since the server compares the two. The
 * metodos list includes certificado, or the page would have no certificate card to pick.
 */
const pessoa = (id: string, nome: string, cpf: string): SignatarioDoPedido => ({
  id,
  nome,
  cpf,
  email: `${id}@fora.example`,
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'link',
  funcionarioId: null,
  rubricarTodas: false,
  metodos: ['codigo', 'certificado'],
})

/**
 * Does nothing unless FOTOS names a folder, so ordinary runs write no pictures.
 */
const foto = async (pagina: Page, nome: string) =>
  process.env.FOTOS && (await pagina.screenshot({ path: `${process.env.FOTOS}/${nome}.png`, fullPage: true }))

/**
 * Leaves the page ready for either way of signing: code confirmed, certificate method picked and
 * consent ticked.
 */
async function confirmarCodigo(pagina: Page, smtp: SmtpDeTeste): Promise<void> {
  await pagina.getByRole('button', { name: 'Receber por E-mail' }).click()
  await expect(pagina.getByLabel('Código de 6 números')).toBeVisible()
  await pagina.getByLabel('Código de 6 números').fill(codigoQueChegou(smtp))
  // The radio is visually hidden inside its label, so force skips Playwright's checks that it can
  // be clicked.
  await pagina.getByRole('radio', { name: /Certificado digital/ }).check({ force: true })
  await pagina.getByLabel(/quero assiná-lo com o meu certificado/).check()
}

/**
 * Both signers end here. The digital signature must already be in; the reading and agreement boxes
 * and the final button still have to follow it.
 */
async function concluir(pagina: Page): Promise<void> {
  await expect(pagina.getByText('A sua assinatura digital entrou no documento')).toBeVisible()
  // A folha que só agora se abrisse empurrava o botão debaixo do dedo.
  await pagina.getByRole('img', { name: /^Página 1 de/ }).waitFor()
  await pagina.getByLabel('Li o documento inteiro.').check()
  await pagina.getByLabel(/Concordo em assinar eletronicamente/).check()
  await pagina.getByRole('button', { name: 'Assinar o documento' }).click()
  await expect(pagina.getByRole('heading', { name: 'Você assinou o documento' })).toBeVisible()
}

percursoComRaizes(
  'um assina com o arquivo do certificado, outro fora daqui; a página de verificação reconhece o que ficou',
  async ({ abrir, servidor, nuvemDe, smtp }) => {
    const nuvem = await nuvemDe('rh')
    // The draft sits under the uid of the same account that creates the envelope below.
    const rascunhoCaminho = `${RAIZ}/assinaturas/rascunhos/${QUEM_ENTRA.rh.uid}/contrato.pdf`
    const pdf = new Blob([new Uint8Array(pdfDeExemplo(['CONTRATO']))], { type: 'application/pdf' })
    await guardarArquivo(referenciaDeArquivo({ nuvem }, rascunhoCaminho), pdf)
    const { envelopeId, links, codigoVerificacao } = await noServidor<Atende<AssinaturaCriar>>('assinaturaCriar', {
      nuvem,
    })({
      chave: 'certificado',
      pedido: {
        titulo: 'Contrato de fornecimento',
        pasta: '',
        modo: 'assinatura',
        ordem: 'paralela',
        mensagem: '',
        prazoDias: 10,
        lembreteACadaDias: 0,
        documentos: [{ rascunhoCaminho, nome: 'contrato.pdf' }],
        signatarios: [pessoa('ana', 'Ana Lima', '52998224725'), pessoa('rui', 'Rui Costa', '11144477735')],
        campos: [],
        origem: { tipo: 'avulso' },
      },
    })
    // Relies on the links coming in the order of signatarios, Ana first. Only the path is kept,
    // and the browser opens it on the test server.
    const [deAna, deRui] = links.map(({ link }) => new URL(link, servidor.endereco).pathname)

    const celular = await abrir('ninguem', deAna!, CELULAR)
    await confirmarCodigo(celular, smtp)
    // Rui's certificate goes first on Ana's page: it is valid, but its CPF 11144477735 is not her
    // 52998224725, so it must be refused by name. The second round proves that the same page still
    // accepts the right one.
    for (const { pfx, senha } of [rui, ana]) {
      const arquivo = { name: 'e-cpf.pfx', mimeType: 'application/x-pkcs12', buffer: Buffer.from(pfx) }
      await celular.getByLabel('Arquivo do certificado', { exact: true }).setInputFiles(arquivo)
      await celular.getByLabel('Senha do certificado').fill(senha)
      await foto(celular, 'certificado-a1')
      await celular.getByRole('button', { name: 'Assinar com o certificado' }).click()
      // Only the refusal is checked inside the loop; concluir waits for the success of Ana's
      // round.
      if (pfx === rui.pfx) await expect(celular.getByText(/Este certificado é de RUI COSTA/)).toBeVisible()
    }
    await concluir(celular)

    const computador = await abrir('ninguem', deRui!)
    await confirmarCodigo(computador, smtp)
    await computador.getByRole('button', { name: /Cartão ou token/ }).click()
    // The wait for the download starts together with the click; started after it, the event could
    // be missed.
    const [baixado] = await Promise.all([
      computador.waitForEvent('download'),
      computador.getByRole('button', { name: 'Baixar o documento' }).click(),
    ])
    // Stands for a signing program on the computer: it signs exactly the downloaded bytes with
    // Rui's key.
    const assinado = await assinarPdf(new Uint8Array(await readFile(await baixado.path())), assinadorDaChave(rui), {
      motivo: 'Fora daqui',
    })
    await foto(computador, 'certificado-programa')
    const devolver = { name: 'assinado.pdf', mimeType: 'application/pdf', buffer: Buffer.from(assinado) }
    await computador.getByLabel('Documento assinado').setInputFiles(devolver)
    await concluir(computador)

    const ler = () => servidor.meios.banco.ler<Envelope>(`${RAIZ}/assinaturas/${envelopeId}`)
    // The page can confirm the last signature before the envelope is closed, so the state is
    // polled until it changes.
    await expect.poll(async () => (await ler())?.situacao).toBe('concluido')
    const { caminho } = (await ler())!.final!
    const { url } = await noServidor<Atende<AssinaturaBaixar>>('assinaturaBaixar', { nuvem })({ caminho })
    const bytes = Buffer.from(await (await fetch(servidor.endereco + url)).arrayBuffer())
    const conferir = async (buffer: Buffer) =>
      computador
        .getByLabel('Arquivo para conferir')
        .setInputFiles({ name: 'final.pdf', mimeType: 'application/pdf', buffer })
    await computador.goto(`/v/${codigoVerificacao}`)
    await conferir(bytes)
    await expect(computador.getByText('É o documento final, sem nenhuma mudança')).toBeVisible()
    await foto(computador, 'verificacao')
    // Flips the lowest bit of one byte, so the length stays the same and only the content differs.
    // A byte 0x41 would become 0x40.
    bytes[100]! ^= 1
    await conferir(bytes)
    await expect(computador.getByText('Este arquivo não é o deste documento')).toBeVisible()
    if (process.env.FOTOS) {
      // The same XOR undoes the change, 0x40 back to 0x41, so the file saved is the true final
      // document.
      bytes[100]! ^= 1
      writeFileSync(`${process.env.FOTOS}/final.pdf`, bytes)
      await computador.setViewportSize({ width: 360, height: 800 })
      await foto(computador, 'verificacao-celular')
    }
  },
)
