/*
 * Checks the pure parts of the evidence step: the size search, the framing verdicts, the automatic
 * shutter and the refusals before sending. No camera, canvas or detector is needed, because the
 * encoder, the face boxes and the clock readings are all passed in as plain values.
 */
import { expect, test } from 'vitest'
import { avaliarEnquadramento, contagemParaDisparo, PARADO_POR_MS, SEM_CONTAGEM } from './enquadramento'
import { pedidoDeEvidencia } from './evidencia'
import { encaixarFoto } from './foto'

const cem = { bytes: 100, dados: new Uint8Array(100) }

test('a foto vai na maior medida que cabe, e nunca ampliada', async () => {
  const medidas: [number, number, number][] = []
  // The fake encoder reports width times quality as the byte count, which makes the result easy to
  // work out by hand.
  const encaixar = (largura: number, altura: number, limite: number) =>
    encaixarFoto({
      largura,
      altura,
      limite,
      escada: [1_000, 500],
      qualidades: [0.8, 0.5],
      codificar: async (l, a, q) => {
        medidas.push([l, a, q])
        return { ...cem, bytes: l * q }
      },
    })
  // The attempts weigh 800, 500, 400 and 250; the fourth is the first within 260.
  expect(await encaixar(2_000, 1_000, 260)).toMatchObject({
    ok: true,
    largura: 500,
    altura: 250,
    qualidade: 0.5,
    tentativas: 4,
  })
  medidas.length = 0
  // The longer side is 600, below the first step of 1,000, so the sizes tried are 600 and 500. Two
  // qualities each make four attempts, and the first keeps the original 300 by 600.
  expect(await encaixar(300, 600, 1)).toMatchObject({ ok: false, tentativas: 4 })
  expect(medidas[0]).toEqual([300, 600, 0.8])
  expect(await encaixar(0, 600, 1)).toEqual({ ok: false, motivo: 'A foto veio vazia. Tire de novo.', tentativas: 0 })
})

const VIDEO = { largura: 640, altura: 480 }
// O palco em pé só mostra o meio do vídeo deitado.
const PALCO = { largura: 360, altura: 480, oval: { x: 180, y: 240, raioX: 110, raioY: 180 } }
/**
 * A square box given by its centre, so the cases below can be compared directly with the oval's
 * centre, which falls at (320, 240) in the video.
 */
const rosto = (x: number, y: number, width: number) => ({ x: x - width / 2, y: y - width / 2, width, height: width })

// Each row passes the checks that come before the one it is meant for. The face at 440 is also too
// small, yet it must be told to enter the oval first: 120 / 110 is above 1, and that check runs
// earlier.
test.each<[string, ReturnType<typeof rosto>[], { luz: number; estouro: number } | null, string]>([
  ['ninguém', [], null, 'Mostre o rosto para a câmera'],
  ['duas pessoas', [rosto(320, 240, 150), rosto(500, 240, 90)], null, 'Só uma pessoa na foto'],
  ['perto', [rosto(320, 240, 340)], null, 'Afaste-se um pouco'],
  ['cortado', [rosto(160, 240, 150)], null, 'Coloque o rosto inteiro dentro do oval'],
  ['fora do oval', [rosto(440, 240, 80)], null, 'Coloque o rosto dentro do oval'],
  ['longe', [rosto(320, 240, 90)], null, 'Aproxime-se'],
  ['ao lado', [rosto(370, 240, 200)], null, 'Centralize o rosto'],
  ['no escuro', [rosto(320, 240, 200)], { luz: 10, estouro: 0 }, 'Mais luz no rosto'],
  ['certo', [rosto(320, 240, 200)], { luz: 120, estouro: 0 }, 'Isso! Fique parado'],
])('o enquadramento: %s', (_, rostos, luz, instrucao) =>
  expect(avaliarEnquadramento({ rostos, video: VIDEO, palco: PALCO, espelhado: true, luz }).instrucao).toBe(instrucao),
)

test('a foto sai sozinha uma vez, depois de o rosto ficar parado', () => {
  const parado = { pode: true, rosto: rosto(320, 240, 150) }
  const mexeu = { pode: true, rosto: rosto(380, 240, 150) }
  let { contagem, segundos } = contagemParaDisparo(SEM_CONTAGEM, parado, 1_000)
  // The full 1,500 ms are left, and 1.5 rounds up to 2.
  expect(segundos).toBe(2)
  ;({ contagem, segundos } = contagemParaDisparo(contagem, mexeu, 2_400))
  // A move of 60 pixels is over the 18 allowed, so the count starts again. Had it gone on, 100 ms
  // would be left and this would be 1.
  expect(segundos).toBe(2)
  const disparo = contagemParaDisparo(contagem, mexeu, 2_400 + PARADO_POR_MS)
  expect(disparo.disparar).toBe(true)
  // Long after the shot the face is still in place, and no second photo is taken.
  expect(contagemParaDisparo(disparo.contagem, mexeu, 99_000).disparar).toBe(false)
  expect(contagemParaDisparo(disparo.contagem, { pode: false, rosto: null }, 99_000).contagem).toEqual(SEM_CONTAGEM)
})

/**
 * One byte over 5 MiB. The leading bytes given are what tipoPelosBytes uses to recognise the type;
 * the rest stay zero.
 */
const comeco = (...bytes: number[]) => {
  const dados = new Uint8Array(5_242_881)
  dados.set(bytes)
  return dados
}
const PDF = comeco(0x25, 0x50, 0x44, 0x46)
const JPEG = comeco(0xff, 0xd8, 0xff)

// Each row changes a valid-looking PDF attachment that is itself one byte too large. The first two
// rows therefore also show that session and type are checked before size.
test.each([
  ['sem sessão', { sessao: '' }, /^A confirmação venceu/],
  ['um pedido que não existe', { tipo: 'cpf' }, /não foi pedido/],
  ['um arquivo vazio', { dados: new Uint8Array() }, /está vazio/],
  ['uma selfie em PDF', { tipo: 'selfie', dados: PDF }, /formato aceito/],
  ['uma selfie enorme', { tipo: 'selfie', dados: JPEG }, /^A foto ficou com 5 MB; o limite é 600 KB/],
  ['um anexo de outro tipo', { dados: new Uint8Array(9) }, /PDF ou uma foto/],
  ['um anexo com um byte a mais', { dados: PDF }, /^O arquivo tem 5 MB; o limite é 5 MB/],
])('não se envia %s', (_, dados, frase) =>
  expect(
    pedidoDeEvidencia({ sessao: 's', tipo: 'anexo', dados: PDF, nomeDoArquivo: 'a.pdf', ...dados }).problema,
  ).toMatch(frase),
)

// subarray narrows the view by one byte, down to exactly 5,242,880, and the limit itself is
// allowed.
test('o anexo do tamanho exato do limite vai', () =>
  expect(
    pedidoDeEvidencia({ sessao: 's', tipo: 'anexo', dados: PDF.subarray(0, 5_242_880), nomeDoArquivo: 'a.pdf' })
      .problema,
  ).toBeNull())
