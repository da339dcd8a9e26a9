import { mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Page } from '@playwright/test'
import { JEITOS, type Jeito, type Momento } from './jeitosDoRosto'
import { percurso } from './percurso'

/**
 * Rostos das fotos de exemplo do pacote do motor: passam no aceite da captura e não se confundem. `naTela` é uma largura
 * em que o detector o acha sempre; `olhos`, de cada um, os dois cantos.
 */
const PESSOAS = {
  primeira: {
    foto: 'sample3.jpg',
    x: 535,
    y: 349,
    largura: 270,
    naTela: 300,
    olhos: [
      [612, 430, 645, 434],
      [701, 435, 740, 434],
    ],
  },
  segunda: {
    foto: 'sample6.jpg',
    x: 613,
    y: 383,
    largura: 286,
    naTela: 240,
    olhos: [
      [687, 454, 719, 456],
      [771, 452, 809, 445],
    ],
  },
  terceira: {
    foto: 'sample5.jpg',
    x: 751,
    y: 143,
    largura: 206,
    naTela: 300,
    olhos: [
      [829, 188, 859, 195],
      [903, 201, 929, 204],
    ],
  },
}

export type PessoaDaCamera = keyof typeof PESSOAS

/** O que o cadastro pela câmera grava da primeira pessoa: quem não prova o cadastro parte dele pronto. */
export const DESCRITOR_DA_PRIMEIRA = `
  -0.138 -0.018 0.079 -0.063 -0.095 -0.064 -0.087 -0.085 0.184 -0.111 0.112 -0.169 -0.302 0.068 -0.118 0.163 -0.107
  -0.078 -0.114 -0.068 0.059 0.055 0.002 0.098 -0.092 -0.32 -0.035 -0.068 -0.036 -0.106 0.019 0.095 -0.174 -0.051
  -0.003 0.134 0.039 -0.103 0.081 -0.05 -0.215 -0.101 0.052 0.234 0.116 0.078 0.013 -0.089 0.02 -0.314 -0.029 0.124
  0.029 0.047 0.108 -0.209 0.035 0.152 -0.125 0.102 0.048 -0.003 0.02 -0.131 0.28 0.039 -0.2 -0.065 0.124 -0.166
  -0.036 0.075 -0.106 -0.221 -0.344 -0.058 0.327 0.144 -0.166 0.032 -0.092 0.025 -0.011 0.135 0.015 0.051 -0.036 0.016
  0.17 -0.017 0.015 0.264 -0.041 -0.066 -0.112 0.077 -0.135 -0.018 -0.064 -0.0 0.096 0.009 0.028 0.128 -0.227 0.131
  -0.059 -0.014 0.043 -0.002 -0.069 -0.011 0.223 -0.284 0.12 0.248 0.087 0.129 0.008 0.051 0.053 0.014 -0.179 -0.07
  0.007 -0.111 -0.048 0.063
`
  .trim()
  .split(/\s+/)
  .map(Number)

export interface CameraFalsa {
  /** As opções de `abrir` de um aparelho com esta câmera. */
  aparelho: { chromium: string[] }
  /** Vale quando a página abrir a câmera de novo: o navegador só lê o vídeo nessa hora. */
  mostrar: (pessoa: PessoaDaCamera, jeito?: Jeito) => Promise<void>
  /** Um JPEG, para os campos de arquivo. */
  foto: (pessoa: PessoaDaCamera) => Promise<Buffer>
}

/** Quadros de 640 × 480 com um rosto só, no meio. */
async function desenharQuadros(mesa: Page, pessoa: PessoaDaCamera, momentos: readonly Momento[]): Promise<Buffer> {
  const { foto, ...rosto } = PESSOAS[pessoa]
  const origem = readFileSync(join('node_modules/@vladmandic/face-api/demo', foto), 'base64')
  const quadros = await mesa.evaluate(
    async ({ origem, x, y, largura, naTela, olhos, momentos }) => {
      const imagem = Object.assign(new Image(), { src: `data:image/jpeg;base64,${origem}` })
      await imagem.decode()
      const [tela, aberto, fechado] = [0, 1, 2].map(() =>
        Object.assign(document.createElement('canvas'), { width: 640, height: 480 }),
      ) as [HTMLCanvasElement, HTMLCanvasElement, HTMLCanvasElement]
      // A folga em volta do rosto não chega a quem está ao lado na foto.
      const [folga, lado] = [largura / 4, naTela * 1.5]
      const [esquerda, alto, escala] = [320 - lado / 2, 240 - lado / 2, lado / (6 * folga)]
      aberto.getContext('2d')!.drawImage(imagem, x - folga, y - folga, 6 * folga, 6 * folga, esquerda, alto, lado, lado)

      // As pálpebras são a pele de baixo da sobrancelha, puxada sobre o olho, com as pestanas por baixo.
      const palpebras = fechado.getContext('2d')!
      palpebras.drawImage(aberto, 0, 0)
      palpebras.strokeStyle = '#2b1a14'
      for (const olho of olhos) {
        const [x1, y1, x2, y2] = olho.map((lugar, i) =>
          i % 2 ? alto + (lugar - y + folga) * escala : esquerda + (lugar - x + folga) * escala,
        ) as [number, number, number, number]
        const [meioX, meioY, medida] = [(x1 + x2) / 2, (y1 + y2) / 2, Math.hypot(x2 - x1, y2 - y1)]
        palpebras.save()
        palpebras.beginPath()
        palpebras.ellipse(meioX, meioY, 0.72 * medida, 0.4 * medida, Math.atan2(y2 - y1, x2 - x1), 0, 2 * Math.PI)
        palpebras.clip()
        const [deOnde, paraOnde] = [meioY - 0.55 * medida, meioY - 0.45 * medida]
        const [inicio, largo] = [meioX - medida, 2 * medida]
        palpebras.drawImage(aberto, inicio, deOnde, largo, 0.2 * medida, inicio, paraOnde, largo, 0.9 * medida)
        palpebras.restore()
        palpebras.lineWidth = 0.07 * medida
        palpebras.beginPath()
        palpebras.moveTo(x1, y1)
        palpebras.quadraticCurveTo(meioX, meioY + 0.3 * medida, x2, y2)
        palpebras.stroke()
      }

      const pincel = tela.getContext('2d')!
      pincel.fillStyle = '#8a8f98'
      return momentos.map(({ matriz, olhosFechados }) => {
        pincel.resetTransform()
        pincel.fillRect(0, 0, 640, 480)
        pincel.setTransform(...matriz)
        pincel.drawImage(olhosFechados ? fechado : aberto, 0, 0)
        return tela.toDataURL('image/jpeg', 0.92).split(',')[1]!
      })
    },
    { origem, ...rosto, momentos },
  )
  return Buffer.concat(quadros.map(quadro => Buffer.from(quadro, 'base64')))
}

/** O argumento do Chromium de um aparelho cuja câmera mostra só esta imagem, no meio: o QR de uma placa. */
export async function cameraComImagem(navegador: Browser, src: string): Promise<string> {
  const mesa = await navegador.newPage()
  const quadro = await mesa.evaluate(async origem => {
    const imagem = Object.assign(new Image(), { src: origem })
    await imagem.decode()
    const tela = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const pincel = tela.getContext('2d')!
    pincel.fillStyle = '#fff'
    pincel.fillRect(0, 0, 640, 480)
    pincel.drawImage(imagem, 140, 60, 360, 360)
    return tela.toDataURL('image/jpeg', 0.95).split(',')[1]!
  }, src)
  await mesa.close()
  const video = join(mkdtempSync(join(tmpdir(), 'imagem-')), 'video.mjpeg')
  writeFileSync(video, Buffer.from(quadro, 'base64'))
  return `--use-file-for-fake-video-capture=${video}`
}

/** O percurso de sempre, mais uma câmera que mostra a quem o motor de verdade vai reconhecer. Começa na primeira pessoa. */
export const percursoComCamera = percurso.extend<{ camera: CameraFalsa }>({
  camera: async ({ browser }, usar) => {
    const pasta = mkdtempSync(join(tmpdir(), 'camera-'))
    const video = join(pasta, 'video.mjpeg')
    const mesa = await browser.newPage()
    const mostrar: CameraFalsa['mostrar'] = async (pessoa, jeito = 'parada') => {
      // A câmera que está aberta continua a ler o arquivo antigo, inteiro.
      writeFileSync(`${video}.novo`, await desenharQuadros(mesa, pessoa, JEITOS[jeito]))
      renameSync(`${video}.novo`, video)
    }
    await mostrar('primeira')
    await usar({
      aparelho: { chromium: [`--use-file-for-fake-video-capture=${video}`] },
      mostrar,
      foto: pessoa => desenharQuadros(mesa, pessoa, JEITOS.parada.slice(0, 1)),
    })
    await mesa.close()
    rmSync(pasta, { recursive: true, force: true })
  },
})

/** Na lista de colaboradores, abre a janela do rosto de quem tem este nome. */
export async function abrirBiometria(lista: Page, nome: string): Promise<void> {
  await lista.locator('main input[enterkeyhint=search]').fill(nome)
  await lista.getByRole('button', { name: `Biometria facial: ${nome}` }).click()
}
