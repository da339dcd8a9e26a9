/*
 * Checks identificarRosto and ehORostoDe against one server shared by the tests. The first test
 * follows a base through saving, updating, retiring and deleting, asking after each change who a
 * reading belongs to. The last uses the events collection, apart from the faces the others write,
 * to tell a person's own face from an average of many.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { faceDistance } from '@/data/rosto/descritor'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import { descritorDeExemplo } from '../demonstracao/descritorDeExemplo'
import { ehORostoDe, identificarRosto } from './identificarRosto'

const servidor = await abrirServidorDosTestes()
const CAMINHO = `orgs/${AMBIENTE_DE_TESTE}/biometria`
const ana = descritorDeExemplo('ana')
const bia = descritorDeExemplo('bia')

const quemE = async (leitura: ArrayLike<number>, entre?: readonly string[]) =>
  (await identificarRosto(servidor, AMBIENTE_DE_TESTE, 'biometria', leitura, entre))?.candidate.funcionarioId ?? null

test('o rosto é reconhecido com a base como está agora', async () => {
  const { banco } = servidor
  await banco.gravar(`${CAMINHO}/a`, { funcionarioId: 'ana', nome: 'Ana', descriptor: ana, ativo: true })
  expect(await quemE(ana)).toBe('ana')
  expect(await quemE(bia)).toBeNull()

  await banco.gravar(`${CAMINHO}/b`, { funcionarioId: 'bia', nome: 'Bia', descriptor: bia, ativo: true })
  expect(await quemE(bia)).toBe('bia')
  // Bia is still active, but the list leaves only Ana to compare with, and her face is too far
  // away.
  expect(await quemE(bia, ['ana'])).toBeNull()

  const deOculos = descritorDeExemplo('bia de óculos')
  // This sample comes from a seed of its own, unrelated to Bia's descriptor, so only the sample
  // can produce the match.
  await banco.atualizar(`${CAMINHO}/b`, { amostras: [{ d: deOculos }] })
  expect(await quemE(deOculos)).toBe('bia')

  await banco.atualizar(`${CAMINHO}/b`, { ativo: false })
  expect(await quemE(bia)).toBeNull()
  await banco.apagar(`${CAMINHO}/a`)
  expect(await quemE(ana)).toBeNull()
})

test('um descritor pela metade não é o rosto de ninguém', async () => {
  await servidor.banco.gravar(`${CAMINHO}/a`, { funcionarioId: 'ana', nome: 'Ana', descriptor: ana, ativo: true })
  // The single number is Ana's own and would match hers exactly, so the length check has to refuse
  // it.
  expect(await quemE(ana.slice(0, 1))).toBeNull()
})

test('a média de muitos rostos não é o de ninguém; o da própria pessoa é, também noutra luz', async () => {
  // Mixing one common face into all twenty makes them alike enough for an average to land near
  // each.
  const emComum = descritorDeExemplo('o que todos têm em comum')
  const pessoas = Array.from({ length: 20 }, (_, i) => ({
    funcionarioId: `${i}`,
    descriptor: descritorDeExemplo(`pessoa ${i}`, emComum, 0.45),
  }))
  for (const pessoa of pessoas)
    await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/biometria_eventos/${pessoa.funcionarioId}`, {
      ...pessoa,
      ativo: true,
    })
  const abre = (id: string, leitura: number[]) =>
    ehORostoDe(servidor, AMBIENTE_DE_TESTE, 'biometria_eventos', leitura, new Set([id]))
  for (const { funcionarioId, descriptor } of pessoas) {
    const outras = pessoas.filter(outra => outra.funcionarioId !== funcionarioId)
    // Averages the other 19 people only, so nothing of the person's own face is in it.
    const media = descriptor.map((_, i) => outras.reduce((soma, outra) => soma + outra.descriptor[i]!, 0) / 19)
    // Confirms that the average passes the identity threshold; the refusal below therefore needs
    // more than that distance, and ehORostoDe also weighs how near the closest other person is.
    expect(faceDistance(media, descriptor)).toBeLessThan(LIMIAR_IDENTIDADE)
    expect(await abre(funcionarioId, media)).toBe(false)
    expect(await abre(funcionarioId, descritorDeExemplo('outra luz', descriptor, 0.3))).toBe(true)
  }
})
