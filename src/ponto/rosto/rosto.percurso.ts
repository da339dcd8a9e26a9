/*
 * Walks through face registration and the face laboratory in a real browser, with a fake camera
 * and a test server. The first walk registers two people and checks each outcome both on the
 * screen and in the database; its steps build on one another, since later ones compare against the
 * face saved first. The second measures the base, recomputes one queued face, then cuts the
 * network and repeats the engine work offline.
 */
import { abrirBiometria, percursoComCamera as percurso } from '@ferramentas/percursos/cameraFalsa'
import { cortarRede } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { faceDistance } from '@/data/rosto/descritor'
import { distanciaV2 } from '@/data/rosto/faceV2'
import type { BiometriaFacial } from '../tipos'

const ZELIA = 'Zélia Quintanilha'
const ZULMIRA = 'Zulmira Trindade'

/**
 * The exact match keeps a name from also hitting a button whose longer label contains it.
 */
const apertar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).click()

percurso(
  'o RH cadastra um rosto pela câmera; o mesmo rosto em outra pessoa pede confirmação',
  async ({ abrir, servidor, camera }) => {
    const { banco } = servidor.meios
    // The keys become document ids, and rostosDe later filters by these same ids.
    for (const [id, nome] of Object.entries({ zelia: ZELIA, zulmira: ZULMIRA }))
      await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome, status: 'Ativo', empresaId: '', cargo: 'Vigilante' })
    const rostosDe = async (id: string) =>
      (await banco.buscar(`${RAIZ}/biometria`, { filtros: [['funcionarioId', '==', id]] })) as BiometriaFacial[]
    const rh = await abrir('rh', '/app/funcionarios', camera.aparelho)

    await abrirBiometria(rh, ZELIA)
    await apertar(rh, 'Tirar foto')
    await expect(rh.getByText(`Biometria de ${ZELIA} cadastrada!`)).toBeVisible()
    await expect(rh.getByRole('article').filter({ hasText: ZELIA })).not.toContainText('Pendente')
    const [deZelia] = await rostosDe('zelia')
    expect(deZelia).toMatchObject({ ativo: true, fotoUrl: expect.any(String) })

    // The camera has not changed since Zélia's photo, so Zulmira's capture shows a face already
    // registered to someone else.
    await abrirBiometria(rh, ZULMIRA)
    await apertar(rh, 'Tirar foto')
    await expect(rh.getByText(`Este rosto bate MAIS com ${ZELIA}`)).toBeVisible()
    await apertar(rh, 'Não gravar')
    // Refusing the warning must leave no record behind, not even an inactive one.
    expect(await rostosDe('zulmira')).toEqual([])

    const escolherFoto = (buffer: Buffer) =>
      rh.getByLabel('Foto do rosto').setInputFiles({ name: 'foto.jpg', mimeType: 'image/jpeg', buffer })
    // The name and type say JPEG while the bytes are plain text, so the failure has to come from
    // opening the image.
    await escolherFoto(Buffer.from('isto não é uma foto'))
    await expect(rh.getByText('Não consegui abrir esta imagem.')).toBeVisible()
    await escolherFoto(await camera.foto('segunda'))
    await expect(rh.getByText(`Biometria de ${ZULMIRA} cadastrada!`)).toBeVisible()
    const [deZulmira] = await rostosDe('zulmira')
    // Each engine has its own distance, hence two bounds for the same pair of different people.
    expect(faceDistance(deZelia!.descriptor!, deZulmira!.descriptor!)).toBeGreaterThan(0.6)
    expect(distanciaV2(deZelia!.descriptorV2!, deZulmira!.descriptorV2!)).toBeGreaterThan(0.55)

    // A foto que ficou na ficha é a do espelho: os dois motores ainda têm de ver nela a mesma pessoa.
    await abrirBiometria(rh, ZELIA)
    await apertar(rh, 'Foto do cadastro')
    await expect(rh.getByText(`Biometria de ${ZELIA} atualizada!`)).toBeVisible()
    const [refeito] = await rostosDe('zelia')
    // Registering again from the stored photo must keep that photo's URL.
    expect(refeito!.fotoUrl).toBe(deZelia!.fotoUrl)
    expect(distanciaV2(deZelia!.descriptorV2!, refeito!.descriptorV2!)).toBeLessThan(0.4)

    await camera.mostrar('terceira')
    await abrirBiometria(rh, ZELIA)
    await apertar(rh, 'Tirar foto')
    await expect(rh.getByText('Este rosto NÃO é o mesmo que está cadastrado hoje')).toBeVisible()
    await apertar(rh, 'Gravar mesmo assim')
    // No success message is awaited after the click, so the database is polled. Sorting puts false
    // before true whatever order the records come in: the old face is retired and one new face is
    // active.
    await expect.poll(async () => (await rostosDe('zelia')).map(({ ativo }) => ativo).sort()).toEqual([false, true])
  },
)

percurso(
  'o laboratório mede a base, completa o segundo motor e ainda lê rostos sem rede',
  async ({ abrir, servidor, camera }) => {
    const { banco } = servidor.meios
    const fotoUrl = `data:image/jpeg;base64,${(await camera.foto('segunda')).toString('base64')}`
    // Saved with a photo but no descriptorV2, this is the one face the queue counts below.
    await banco.gravar(`${RAIZ}/biometria/com-foto`, { funcionarioId: 'zelia', ativo: true, fotoUrl })
    const lab = await abrir('admin', '/app/lab-face', { ...ABRE_SEM_REDE, ...camera.aparelho })

    await apertar(lab, 'Medir os dois lados')
    await expect(lab.getByText(/Ponto e ronda \(colaboradores\) · \d{3} pessoas/)).toBeVisible()
    await apertar(lab, 'Carregar os dois motores')
    await expect(lab.getByText('prontos, em wasm')).toBeVisible()
    await apertar(lab, 'Rodar o mutirão')
    await expect(lab.getByText('1 de 1 recomputados.')).toBeVisible()
    await expect(lab.getByText('0 na fila')).toBeVisible()
    expect((await lab.request.get('/models/nao-existe-weights_manifest.json')).status()).toBe(404)

    await cortarRede(lab)
    // The reload discards the engines held in memory, so loading them again has to work with the
    // network cut.
    await lab.reload()
    await apertar(lab, 'Carregar os dois motores')
    await expect(lab.getByText('prontos, em wasm')).toBeVisible()
    await apertar(lab, 'Ligar a câmera')
    // currentTime is undefined without a video and 0 before playback starts; both are falsy, so
    // the wait ends once the video is moving.
    await lab.waitForFunction(() => document.querySelector('video')?.currentTime)
    await apertar(lab, 'Medir o tempo')
    await expect(lab.getByText('10 de 10 passadas, 0 sem rosto')).toBeVisible()
    await apertar(lab, 'Capturar amostra')
    await apertar(lab, 'Capturar amostra')
    // The row's text joins two distance cells with nothing between them, as in 0,1230,204. Both
    // must stay below 0,400, as the samples show the same face.
    await expect(lab.getByRole('row', { name: '1. ? × 2. ?' })).toContainText(/0,[0-3]\d\d0,[0-3]\d\d$/)
  },
)
