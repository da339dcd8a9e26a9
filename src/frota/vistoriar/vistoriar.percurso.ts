/*
 * Runs three browser journeys through the vehicle inspection screens: a pickup and return signed
 * offline and delivered later, a pickup held by an expired licence until an administrator releases
 * it, and a door chosen by clicking the canvas. Each one creates its car straight in the server's
 * database, acts through signed-in pages and checks what they show; the first also reads the
 * stored records and photos back. Filling the panel and signing are shared helpers, and signing
 * comes last because it registers the inspection.
 */
import { COM_WEBGL } from '@ferramentas/base/navegador'
import { cameraComImagem } from '@ferramentas/percursos/cameraFalsa'
import { cortarRede, navegar, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import type { Veiculo, Vistoria } from '../tipos'
import { enderecoDaVistoriaDoCarro } from './endereco'

/**
 * Must belong to the person who signs in as 'colaborador': the stored driver, the owner of the
 * photos and the licence document are all matched against it.
 */
const { uid } = QUEM_ENTRA.colaborador
const CARRO = 'carro-do-percurso'
const carroNovo = { placa: 'QRC1A23', modelo: 'Sedan', situacao: 'ativo', tipo: 'carro', kmAtual: 45_000 }
/**
 * Held in memory, so the journeys need no image on disk. The damage photo and the panel photos
 * share it, so the later check looks at who sent each file, not at its content.
 */
const foto = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

/**
 * Without exact, Playwright matches part of a name and ignores case: 'Registrar' would also find
 * 'Assinar e registrar', and 'Assinar' would find 'Dar baixa e assinar'.
 */
const botao = (celular: Page, name: string) => celular.getByRole('button', { name, exact: true })

/** Desenha um traço no quadro e o entrega. */
async function assinar(celular: Page, confirmar: string): Promise<void> {
  await riscar(celular.getByLabel('Quadro para assinar'))
  await botao(celular, confirmar).click()
}

async function assinarERegistrar(celular: Page): Promise<void> {
  await botao(celular, 'Assinar e registrar').click()
  await assinar(celular, 'Registrar')
}

async function preencherOPainel(celular: Page, km: number): Promise<void> {
  await celular.getByLabel('Quilometragem do painel').fill(String(km))
  await celular.getByLabel('Fotografar o painel').setInputFiles(foto)
  await celular.getByRole('radio', { name: '1/2' }).click()
  // Kept last because it covers only the parts not yet judged. Any damage has to be recorded
  // before calling this helper, as the first journey does with the scratched door, which keeps its
  // 'arranhao'.
  await botao(celular, 'Marcar o restante como sem avaria').click()
}

percurso(
  'sem sinal, o motorista retira o carro pelo QR, recarrega a página e o devolve; com sinal, chega uma vez cada',
  async ({ abrir, servidor, browser }) => {
    const { banco, arquivos } = servidor.meios
    await banco.criar(`${RAIZ}/veiculos/${CARRO}`, carroNovo)
    const etiqueta = imagemDoQr(`https://frota.example${enderecoDaVistoriaDoCarro(CARRO)}`)
    const celular = await abrir('colaborador', '/app/vistoria-frota', {
      ...CELULAR,
      ...ABRE_SEM_REDE,
      chromium: [await cameraComImagem(browser, etiqueta)],
    })
    // O leitor e o formulário se abrem uma vez com sinal, como quem já usa o sistema.
    await botao(celular, 'Ler o QR do carro').click()
    // The plate on screen proves that the code was read and the car loaded. Cutting the network
    // before that could leave the form without its data.
    await celular.getByText('Retirada · QRC1A23').waitFor()
    await cortarRede(celular)

    await celular.getByRole('button', { name: 'Porta dianteira esquerda — não conferida' }).click()
    await celular.getByRole('radio', { name: 'Com avaria' }).click()
    await botao(celular, 'Arranhão').click()
    await celular.getByLabel('Fotografar a avaria').setInputFiles(foto)
    await preencherOPainel(celular, 45_010)
    await celular.getByRole('radio', { name: 'Outro' }).click()
    await celular.getByLabel('Para quê').fill('Levar material')
    // Um telefone modesto larga a página quando abre a câmera.
    await celular.reload()
    // A data address means the photo came back from the phone itself, since the network is still
    // off after the reload.
    await expect(celular.getByAltText('Foto do painel')).toHaveAttribute('src', /^data:image/)
    await assinarERegistrar(celular)
    await expect(celular.getByText(/Vistoria guardada no aparelho/)).toBeVisible()

    // The pickup is still waiting on the phone, so the button to return the car has to come from
    // what the device kept.
    await celular.reload()
    await botao(celular, 'Devolver QRC1A23').click()
    // The return starts with the door unchecked again, even though the pickup had marked it as
    // damaged.
    await expect(celular.getByRole('button', { name: 'Porta dianteira esquerda — não conferida' })).toBeVisible()
    await preencherOPainel(celular, 45_060)
    await assinarERegistrar(celular)
    await expect(celular.getByText(/Vistoria guardada no aparelho/)).toBeVisible()
    await expect(botao(celular, 'Devolver QRC1A23')).toBeHidden()

    // Nothing is clicked on the phone after this: delivery has to start on its own.
    await celular.context().setOffline(false)
    // The query asks for no order, so the sort by 'em' is what puts the pickup at index 0 and the
    // return at index 1, as the steps below expect.
    const doCarro = async () => {
      const vistorias = await banco.buscar<Vistoria>(`${RAIZ}/vistorias`, { filtros: [['veiculoId', '==', CARRO]] })
      return vistorias.sort((a, b) => a.em.localeCompare(b.em))
    }
    await expect.poll(async () => (await doCarro()).length, { timeout: 30_000 }).toBe(2)
    // Polled apart from the records because the car's own summary may change later. It has to end
    // on the return, the second of the two.
    await expect
      .poll(async () => (await banco.ler<Veiculo>(`${RAIZ}/veiculos/${CARRO}`))?.ultimaVistoria?.tipo)
      .toBe('Devolução')
    const [retirada, devolucao] = await doCarro()
    expect(devolucao).toMatchObject({ tipo: 'Devolução', km: 45_060, motoristaUid: uid, assinadaPeloMotorista: true })
    // O risco já se conhecia quando o carro voltou.
    expect(devolucao!.comparadaCom?.partes.porta_dianteira_esquerda).toMatchObject({ avarias: ['arranhao'] })
    // Both panel photos plus those of the damaged door. Files may land after the records, so a
    // failed read becomes null and the poll tries again instead of stopping.
    const fotos = [retirada!.fotoPainel, devolucao!.fotoPainel, ...retirada!.partes.porta_dianteira_esquerda!.fotos]
    for (const caminho of fotos)
      await expect
        .poll(() => arquivos.ler(caminho!).catch(() => null), { timeout: 30_000 })
        .toMatchObject({ porUid: uid })

    const responsavel = await abrir('operacoes', `/app/vistoria-frota?vistoria=${devolucao!.id}`)
    await botao(responsavel, 'Dar baixa e assinar').click()
    await assinar(responsavel, 'Assinar')
    await expect(responsavel.getByText('Vistoria confirmada e assinada.')).toBeVisible()
    expect((await doCarro())[1]).toMatchObject({ status: 'Aprovada', assinadaPeloAprovador: true })
  },
)

percurso(
  'a CNH vencida há 31 dias segura a retirada até o Administrador a liberar, e volta a segurar depois',
  async ({ abrir, servidor, irPara }) => {
    const { banco } = servidor.meios
    // Taken from the server's clock, which this journey later moves, so the dates built from it
    // agree with the days counted on screen.
    const hoje = diaNoFuso(servidor.agora())
    const cnh = `${RAIZ}/frota_condutores/${uid}`
    await banco.criar(`${RAIZ}/veiculos/${CARRO}`, carroNovo)
    await banco.mesclar(cnh, { nome: 'Ivo', numero: '123', categorias: 'B', validade: somarDias(hoje, -31) })
    const celular = await abrir('colaborador', enderecoDaVistoriaDoCarro(CARRO), CELULAR)
    const barrada = celular.getByText(/A CNH de Ivo venceu em .* \(há 31 dias\)/)
    await expect(barrada).toBeVisible()
    await expect(celular.getByText(/o Administrador libera esta pessoa por alguns dias/)).toBeVisible()

    const admin = await abrir('admin', '/app/frota?aba=condutores')
    const condutor = admin.getByRole('row').filter({ hasText: 'CNH vencida' }).filter({ hasText: '123' })
    await condutor.getByRole('button', { name: 'Liberar a retirada' }).click()
    await admin.getByLabel('Motivo').fill('Renovação marcada para amanhã')
    // The release runs to the day after 'hoje'. That is why the jump of two days further down
    // lands past it, with the licence then 31 + 2 = 33 days overdue.
    await botao(admin, `Liberar até ${diaBr(somarDias(hoje, 1))}`).click()
    await expect(admin.getByText(/^Retirada liberada para/)).toBeVisible()

    await preencherOPainel(celular, 45_010)
    // O que já se preencheu não se perde se alguém mexer no cadastro.
    await banco.atualizar(`${RAIZ}/veiculos/${CARRO}`, { situacao: 'inativo' })
    await expect(celular.getByText('Este carro está fora de uso no cadastro da frota.')).toBeVisible()
    await banco.atualizar(`${RAIZ}/veiculos/${CARRO}`, { situacao: 'ativo' })
    // The panel is not filled in again: signing relies on the 45_010 km, the photo and the marks
    // having outlived the car's spell as 'inativo'.
    await celular.getByRole('radio', { name: 'Outro' }).click()
    await celular.getByLabel('Para quê').fill('Levar material')
    await assinarERegistrar(celular)
    // Numa máquina ocupada, a tela não espera pelo servidor até o fim.
    await expect(celular.getByText(/^Vistoria (registrada\.|guardada no aparelho)/)).toBeVisible()
    await navegar(admin, '/app/vistoria-frota')
    // A lista só desenha o que está perto da tela.
    await admin.getByText(/^Usos do período/).scrollIntoViewIfNeeded()
    const uso = admin.getByRole('article').filter({ hasText: 'QRC1A23' })
    // The phone may have said only that the inspection was kept on the device. Seeing it on the
    // administrator's page shows that the pickup arrived before the return begins.
    await expect(uso).toContainText('Para conferir')
    await botao(celular, 'Devolver QRC1A23').click()
    await preencherOPainel(celular, 45_020)
    await assinarERegistrar(celular)
    await expect(botao(celular, 'Devolver QRC1A23')).toBeHidden()

    await irPara(`${somarDias(hoje, 2)} 12:00`)
    const depois = await abrir('colaborador', enderecoDaVistoriaDoCarro(CARRO), CELULAR)
    await expect(depois.getByText(/A CNH de Ivo venceu em .* \(há 33 dias\)/)).toBeVisible()
  },
)

percurso('quem tem placa de vídeo gira o carro e toca na porta dele', async ({ abrir, servidor }) => {
  await servidor.meios.banco.criar(`${RAIZ}/veiculos/${CARRO}`, carroNovo)
  const motorista = await abrir('colaborador', enderecoDaVistoriaDoCarro(CARRO), { chromium: COM_WEBGL })
  await botao(motorista, 'Esquerda').click()
  const carro = motorista.locator('canvas')
  const porta = motorista.getByRole('region', { name: /^Porta .* esquerda$/ })
  // Each attempt clicks only while no door panel is showing, then waits one second for it. A slow
  // panel fails that attempt, and the next one finds it open without clicking again.
  await expect(async () => {
    // Sem placa de vídeo, o painel da porta pode demorar mais do que uma tentativa.
    if (!(await porta.isVisible())) await carro.click()
    await porta.waitFor({ timeout: 1_000 })
  }).toPass()
  await botao(motorista, 'Ver o desenho plano').click()
  await expect(motorista.getByRole('button', { name: /^Porta dianteira esquerda/ }).first()).toBeVisible()
})
