/*
 * Checks that a person ends up with one face in use when a remade face competes with the current
 * one. Each test starts from the same two records: "velho", active, and "ana", the remade one
 * waiting to be activated. The tests activate it, take new photos or do both, and then read which
 * records are active. The last test is apart: it decides in memory whether a failed photo check
 * still applies.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { updateItem } from '@/data/gravacao/itens'
import { gravarBiometria } from '@/ponto/rosto/cadastro/gravarBiometria'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { BiometriaFacial } from '@/ponto/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { ativarRostosRefeitos } from './ativarRostosRefeitos'
import { aindaVale, type ResultadoDaConferencia } from './conferirFotos'
import { comRostoRefeito } from './rostosRefeitos'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ANA: Prestador = { id: 'ana', nome: 'Ana', funcoes: [] }

const rostos = () => banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`)
/**
 * The ids of active faces are the measure in these tests: more than one would mean two faces valid
 * for the same person.
 */
const emUso = async () => (await rostos()).filter(r => r.ativo).map(({ id }) => id)
const tirarFoto = (semente: string) =>
  gravarBiometria(
    { pessoaId: 'ana', nome: 'Ana', colecao: 'biometria_eventos' },
    { descriptor: descritorDeExemplo(semente), foto: {}, descriptorV2: null },
    true,
  )

beforeEach(async () => {
  // Faces are cleared first because a test may have added or switched some, and a leftover active
  // one would change the next result.
  for (const { id } of await rostos()) await banco.apagar(`${RAIZ}/biometria_eventos/${id}`)
  const rosto = { nome: 'Ana', descriptor: descritorDeExemplo('ana') }
  await banco.gravar(`${RAIZ}/prestadores/ana`, { nome: 'Ana', funcoes: [] })
  await banco.gravar(`${RAIZ}/biometria_eventos/velho`, { ...rosto, funcionarioId: 'ana', ativo: true })
  // The remade face has the person's id as its own and is not marked active. Its date matters: it
  // is what a newer photo is compared with.
  await banco.gravar(`${RAIZ}/biometria_eventos/ana`, { ...rosto, atualizadoEm: new Date('2026-01-05T12:00:00Z') })
})

test('ativado o rosto refeito, o anterior deixa de valer, e ninguém o põe de volta ao lado dele', async () => {
  expect(comRostoRefeito(await rostos(), [ANA])).toEqual([ANA])
  expect(await ativarRostosRefeitos([ANA])).toBe('1 rosto(s) ativado(s) — já valem no próximo check-in.')
  expect(await emUso()).toEqual(['ana'])
  expect(await banco.ler(`${RAIZ}/prestadores/ana`)).toMatchObject({ temBiometria: true })
  // A câmera de um colega já estava aberta sobre o rosto que saiu.
  await expect(updateItem('biometria_eventos', 'velho', { ativo: true })).rejects.toThrow('acabou de ser trocado')
})

test('quem tirou uma foto nova pela ficha fica com ela, ainda que a tela de um colega ofereça a antiga', async () => {
  await tirarFoto('ana, hoje')
  expect(comRostoRefeito(await rostos(), [ANA])).toEqual([])
  expect(await ativarRostosRefeitos([ANA])).toBe('Nada a ativar: o rosto que está em uso é mais novo.')
  // The active id is still "velho", so the new photo did not leave a second active face beside it.
  expect(await emUso()).toEqual(['velho'])
})

test('dois que tiram ao mesmo tempo a primeira foto de uma pessoa não a deixam com dois rostos', async () => {
  await banco.apagar(`${RAIZ}/biometria_eventos/velho`)
  // One of the two saves may be refused, so both outcomes are awaited without failing the test.
  // What counts is the single active face.
  await Promise.allSettled([tirarFoto('uma'), tirarFoto('outra')])
  expect(await emUso()).toHaveLength(1)
})

test('a foto reprovada sai da lista assim que se tira outra, ou que o rosto muda', () => {
  const rosto: BiometriaFacial = { id: 'r', funcionarioId: 'ana', ativo: true, descriptor: [1, 2] }
  const ana = { ...ANA, fotoUrl: 'antiga' }
  const reprovada = { prestadorId: 'ana', fotoUrl: 'antiga', rostoDe: 1 } as ResultadoDaConferencia
  // The check still holds when just the samples change. A new photo address ends it, and so does a
  // descriptor that no longer begins with the 1 noted in the result.
  expect(aindaVale(reprovada, ana, { ...rosto, amostras: [] })).toBe(true)
  expect(aindaVale(reprovada, { ...ana, fotoUrl: 'nova' }, rosto)).toBe(false)
  expect(aindaVale(reprovada, ana, { ...rosto, descriptor: [3, 2] })).toBe(false)
})
