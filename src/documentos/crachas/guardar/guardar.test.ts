/*
 * Checks the saving and deleting of badge models and signatures against the test environment's
 * database. The environment is entered first, because the path of the one shared document carries
 * the current organisation's id. The tests save through the functions under test, then read the
 * whole document back, so what is stored gets checked as well as what is returned. The document is
 * deleted before each test, so none depends on another.
 */
import { beforeEach, expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { normalizarModelo } from '../modelo/normalizarModelo'
import type { CrachasConfig, ModeloDeCracha } from '../tipos'
import { gravarAssinatura } from './gravarAssinatura'
import { apagarModelo, excessoDosModelos, gravarModelo } from './gravarModelos'

const {
  servidor: { banco },
} = await entrarNoAmbienteDeTeste('RH')
const CAMINHO = `orgs/${lerOrgIdAtual()}/config/crachas`
const guardada = async () => (await banco.ler<CrachasConfig>(CAMINHO))!
/**
 * The name repeats the id and the company is "e1" unless overridden, so models built without
 * extras compete for the same company's default.
 */
const modelo = (id: string, campos: Partial<ModeloDeCracha> = {}) =>
  normalizarModelo({ id, nome: id, empresaId: 'e1', ...campos })

beforeEach(() => banco.apagar(CAMINHO))

test('cada um salva só o seu modelo: o que um colega guardou nesse meio-tempo fica', async () => {
  // Saved at the same time on purpose: if each call wrote back a list it had read earlier, one
  // model would overwrite another.
  await Promise.all([gravarModelo(modelo('a', { padrao: true })), gravarModelo(modelo('b')), gravarModelo(modelo('c'))])
  // Another company's default, which must survive when "b" takes the mark in "e1".
  await gravarModelo(modelo('outra', { empresaId: 'e2', padrao: true }))
  const antes = (await guardada()).modelos as ModeloDeCracha[]
  const atualizadoEm = '2026-10-01T10:00:00.000Z'
  await gravarModelo(modelo('b', { padrao: true, nome: 'novo', atualizadoEm }))
  const depois = (await guardada()).modelos as ModeloDeCracha[]
  // Saving a model that already exists keeps its place in the list.
  expect(depois.map(({ id }) => id)).toEqual(antes.map(({ id }) => id))
  expect(depois.filter(({ padrao }) => padrao).map(({ id }) => id)).toEqual(['b', 'outra'])
  // Quem tem o antigo padrão aberto fica a saber que ele mudou, ou o tomaria de volta ao salvar.
  expect(depois.flatMap(um => (um.atualizadoEm === atualizadoEm ? um.id : [])).sort()).toEqual(['a', 'b'])
  await apagarModelo(modelo('b'))
  // Four were saved (a, b, c and outra) and one was deleted.
  expect((await guardada()).modelos).toHaveLength(3)
})

test('o que um colega salva por cima é sempre mais novo, ainda que o relógio dele ande atrasado', async () => {
  const salvoEm = (atualizadoEm: string, campos: Partial<ModeloDeCracha> = {}) =>
    modelo('a', { atualizadoEm, ...campos })
  const primeiro = await gravarModelo(salvoEm('2026-10-01T10:00:10.000Z', { padrao: true }))
  const segundo = await gravarModelo(salvoEm('2026-10-01T10:00:05.000Z', { padrao: true, nome: 'do colega' }))
  // ISO times in the same UTC form sort as text in time order, so a plain comparison is enough.
  expect(segundo.atualizadoEm! > primeiro.atualizadoEm!).toBe(true)
  expect((await guardada()).modelos).toEqual([segundo])
  // This clock reads 10:00:06, earlier than the time already on "a", yet losing the mark must
  // still move "a" forward.
  await gravarModelo(modelo('b', { atualizadoEm: '2026-10-01T10:00:06.000Z', padrao: true }))
  const [semAMarca] = (await guardada()).modelos as ModeloDeCracha[]
  expect(semAMarca!.atualizadoEm! > segundo.atualizadoEm!).toBe(true)
})

test('a assinatura nova não herda o cargo da antiga, nem mexe na das outras empresas', async () => {
  await gravarModelo(modelo('a'))
  const rubricaDataUrl = 'data:image/png;base64,AA=='
  await gravarAssinatura('e1', { nome: 'Helena', cargo: 'Diretora', rubricaDataUrl }, 'RH')
  await gravarAssinatura('e2', { nome: 'Rui', cargo: 'Sócio', rubricaDataUrl }, 'RH')
  // A blank role counts as none: the key must be absent, not kept from "Helena" nor stored empty.
  await gravarAssinatura('e1', { nome: 'Bia', cargo: ' ', rubricaDataUrl }, 'RH')
  const { assinaturas, modelos } = await guardada()
  expect(assinaturas).toMatchObject({ e1: { nome: 'Bia' }, e2: { cargo: 'Sócio' } })
  expect(assinaturas!.e1).not.toHaveProperty('cargo')
  expect(modelos).toHaveLength(1)
})

test('o que não cabe diz de que modelo tirar', () => {
  // 4000 characters of art against a limit of 2048 bytes, shown as 2 KB, so this model is the one
  // to name.
  const comArte = modelo('Antigo', { fundoFrente: `data:image/png;base64,${'A'.repeat(4000)}` })
  expect(excessoDosModelos({ modelos: [comArte, modelo('b')] }, 2048)).toMatch(
    /\d KB de 2 KB\)\. A arte de "Antigo" está/,
  )
  // With no art to blame, the advice is to delete models.
  expect(excessoDosModelos({ modelos: [modelo('b')] }, 10)).toMatch(/Exclua modelos que não usa mais\.$/)
  // Without a second argument the default limit applies, and what fits gives an empty text.
  expect(excessoDosModelos({ modelos: [comArte] })).toBe('')
})
