/*
 * Exercises the saving of texts and presentations against the test server's database, reading the
 * stored records back after each step. The tests share one environment and run in order: the first
 * creates the company texts that the second updates. The third works on another collection and
 * creates its own record.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { usuarioAtual } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { deckPadrao } from '../apresentacao/deck'
import { idDaApresentacaoDaEmpresa, type ModeloDeApresentacao } from '../apresentacao/resolverApresentacao'
import { mudarSlide } from '../estudio/operacoes'
import { ID_DOS_TEXTOS_DA_EMPRESA, type ModeloDeTextos } from '../propostas/camadas'
import { salvarModeloDeApresentacao } from './apresentacoes/salvarModeloDeApresentacao'
import {
  HistoricoNaoGravado,
  marcaDaVersao,
  salvarModeloDeTextos,
  salvarTextosDaEmpresa,
  type VersaoDosTextos,
} from './salvarTextos'

/**
 * Signing in must come before usuarioAtual is read on the next line, which is why the module
 * awaits here.
 */
const { banco } = (await entrarNoAmbienteDeTeste()).servidor
const { uid, nome } = usuarioAtual()!
/**
 * Carries the uid of the signed-in user; the second test swaps just that field to make a write
 * fail.
 */
const AUTOR = { uid, nome, email: 'ana@exemplo.com.br' }
const colecao = (qual: string) => `orgs/${AMBIENTE_DE_TESTE}/${qual}`
/**
 * Reads afresh on each call, so every expectation sees what is stored at that moment. The
 * assertion relies on the record having been created already.
 */
const daEmpresa = async () =>
  (await banco.ler<ModeloDeTextos>(`${colecao('propostas_textos')}/${ID_DOS_TEXTOS_DA_EMPRESA}`))!
const historico = () => banco.buscar<VersaoDosTextos>(colecao('propostas_textos_historico'))

test('cada vez que se salvam os textos da empresa fica uma versão, e o que voltou ao de antes sai deles', async () => {
  const camada = (textos: ModeloDeTextos['textos']) => ({ textos, ocultos: null })
  // With existe false the record is created; the later save passes true and updates it.
  await salvarTextosDaEmpresa(camada({ 'cond.reajuste': 'Em março.', 'cond.vigencia': 'Dois anos.' }), false, AUTOR)
  const primeira = marcaDaVersao(await daEmpresa())
  // The layer leaves out 'cond.reajuste', and the key must vanish from the store: the update has
  // to replace the map of texts, not merge into it.
  await salvarTextosDaEmpresa(camada({ 'cond.vigencia': 'Dois anos.' }), true, AUTOR)
  expect((await daEmpresa()).textos).toEqual({ 'cond.vigencia': 'Dois anos.' })
  // The mark is made from the content, so a save that changes the texts must change it too.
  expect(marcaDaVersao(await daEmpresa())).not.toBe(primeira)
  expect(await historico()).toHaveLength(2)

  // A null id makes the save add a new record. The spaces around the name are there to show that
  // it is trimmed.
  await salvarModeloDeTextos(
    { id: null, nome: ' Condomínio ', descricao: '', camada: camada({ 'cond.vigencia': 'Dois anos.' }) },
    false,
    await daEmpresa(),
    AUTOR,
  )
  // The new model is found by its tipo, since the company texts live in the same collection.
  const guardados = await banco.buscar<ModeloDeTextos>(colecao('propostas_textos'))
  const modelo = guardados.find(({ tipo }) => tipo === 'modelo')!
  // O que é igual ao da empresa não se guarda no modelo: acompanha o dela.
  expect(modelo).toMatchObject({ nome: 'Condomínio', textos: {} })

  // Um colega o apagou enquanto se editava: o que se escreveu não se perde.
  await banco.apagar(`${colecao('propostas_textos')}/${modelo.id}`)
  // Keeps the id of the deleted record: with existe false the save creates it again under that
  // same id.
  const editado = { id: modelo.id, nome: 'Condomínio', descricao: 'Assembleias', camada: camada({}) }
  await salvarModeloDeTextos(editado, false, undefined, AUTOR)
  expect(await banco.ler(`${colecao('propostas_textos')}/${modelo.id}`)).toMatchObject({ descricao: 'Assembleias' })
})

test('o histórico que não se grava não desfaz os textos, e quem salvou fica sabendo', async () => {
  // A uid other than the signed-in user's gets the history entry refused while the texts
  // themselves are accepted.
  const outro = { ...AUTOR, uid: 'outra-pessoa' }
  const salvar = salvarTextosDaEmpresa({ textos: { 'cond.reajuste': 'Em abril.' }, ocultos: null }, true, outro)
  // The error class is what lets a caller tell this half success from a failed save.
  await expect(salvar).rejects.toThrow(HistoricoNaoGravado)
  expect((await daEmpresa()).textos).toEqual({ 'cond.reajuste': 'Em abril.' })
})

test('a apresentação da empresa nasce ao ser salva, e uma grande demais não entra', async () => {
  // The id is already known though nothing is stored yet, so it is existe, not the id, that
  // decides between creating and updating.
  const aberta = { id: idDaApresentacaoDaEmpresa, nome: 'Da empresa', descricao: '' }
  const deck = deckPadrao()
  await salvarModeloDeApresentacao(aberta, deck, AUTOR, false)
  const caminho = `${colecao('propostas_apresentacoes')}/${idDaApresentacaoDaEmpresa}`
  const ler = async () => (await banco.ler<ModeloDeApresentacao>(caminho))!
  expect((await ler()).deck).toEqual(deck)
  // Notes of 350_000 characters take the deck over the size limit. The check comes before the
  // write, so the earlier deck must still be there afterwards.
  const enorme = mudarSlide(deck, 'capa', { notas: 'x'.repeat(350_000) })
  await expect(salvarModeloDeApresentacao(aberta, enorme, AUTOR, true)).rejects.toThrow('grande demais')
  expect((await ler()).deck).toEqual(deck)
})
