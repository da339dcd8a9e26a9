/*
 * Exercises the stock writes against a test server, checking both what gets stored and what is
 * refused. The tests share one post, one radio and one session, so they depend on running in
 * order: the first brings the radio back from repair, the second prints papers for it and then
 * moves it, and the last changes the signed-in user. Refusals come in two kinds, a
 * permission-denied code or a readable sentence, and each expectation states which one applies.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Posto } from '@/escalas/tipos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { montarEventoDoAtivo } from '../bens/montarEvento'
import { registrarEventoDoAtivo } from '../bens/registrarEvento'
import { abrirOrdem, concluirOrdem } from '../consertar/gravarOrdens'
import type { Ativo, ConfigDoPatrimonio, OrdemDeManutencao, PapelDeDesmobilizacao, PromessaDeFalta } from '../tipos'
import { gravarPromessa, salvarPrevistoDoPosto } from './gravarPosto'
import { itemDoPapel, registroDoPapel } from './registroDoPapel'

/**
 * One sign-in serves the tests up to the last, which switches user.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const NEGADO = { code: expect.stringContaining('permission-denied') }
const AGORA = Date.now()

await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1', fechaNoFeriado: false })
const PORTARIA = { tipo: 'posto', id: 'p1', nome: 'Portaria' } as const
/**
 * The amount is in cents: 980_00 is 980.00, the figure the custody paper must later total.
 */
const novo = {
  patrimonio: 'T-1',
  categoria: 'Rádio HT',
  valorAquisicaoCentavos: 980_00,
  propriedade: 'cliente',
} as const
await gravarEmLote([
  { name: 'ativos', id: 'r1', criar: true, data: { ...novo, clienteId: 'c1', derivadoEm: null } },
  {
    name: 'ativos_eventos',
    id: 'entrada-r1',
    criar: true,
    data: montarEventoDoAtivo(
      { id: 'r1', ...novo },
      { tipo: 'entrada', destino: PORTARIA },
      null,
      new Date().toISOString(),
    ),
  },
])
/**
 * Events change the asset through triggers, so pending ones must finish before the read; otherwise
 * the test could see the state from before the event.
 */
const radio = async (): Promise<Ativo> => {
  await gatilhos.esperar()
  return (await banco.ler<Ativo>(`${RAIZ}/ativos/r1`))!
}
const ordens = () => banco.buscar<OrdemDeManutencao>(`${RAIZ}/patrimonio_os`, {})

test('a ordem nasce da ida à assistência, conclui-se com a volta, e a assistência nova entra na lista', async () => {
  // The 'Drone' type is seeded to prove further down that adding a repair shop leaves the rest of
  // the configuration alone.
  await banco.gravar(`${RAIZ}/config/patrimonio`, { assistencias: [{ nome: 'Oficina do Zeca' }], tipos: ['Drone'] })
  const destino = { tipo: 'terceiro', id: null, nome: 'Eletrônica Sol' } as const
  const ida = { fornecedor: 'Eletrônica Sol', telefone: '21 99', defeito: '', prazo: null, orcamentoCentavos: 0 }
  const comum = { clienteId: 'c1', assistencias: [{ nome: 'Oficina do Zeca' }], autor: { uid: 'outro', nome: 'Outro' } }
  const ativo = await radio()
  const abrir = (eventoId: string) => abrirOrdem({ ...comum, ativo, eventoId, ida: { ...ida, numeroFornecedor: '' } })
  // An entry event cannot open a repair order; only the sending event registered next is accepted.
  await expect(abrir('entrada-r1')).rejects.toMatchObject(NEGADO)

  await abrir(await registrarEventoDoAtivo(ativo, { tipo: 'manutencao-envio', destino }, null))
  const [ordem] = await ordens()
  expect(ordem).toMatchObject({ ativoId: 'r1', situacao: 'aberta', fornecedor: 'Eletrônica Sol' })
  // The caller passed 'Outro' as author, and that name must not be what gets stored.
  expect(ordem!.abertaPorNome).not.toBe('Outro')
  expect(await banco.ler<ConfigDoPatrimonio>(`${RAIZ}/config/patrimonio`)).toMatchObject({
    tipos: ['Drone'],
    assistencias: [{ nome: 'Oficina do Zeca' }, { nome: 'Eletrônica Sol', telefone: '21 99' }],
  })

  // The same sending event cannot open a second order.
  await expect(abrir(ordem!.eventoEnvioId)).rejects.toMatchObject(NEGADO)
  await expect(concluirOrdem(ordem!, 'entrada-r1', 0, null)).rejects.toMatchObject(NEGADO)
  const naAssistencia = await radio()
  // The radio is already at the shop, so sending it again is refused with a sentence rather than a
  // permission code.
  await expect(registrarEventoDoAtivo(naAssistencia, { tipo: 'manutencao-envio', destino }, null)).rejects.toThrow(
    'Um colega registrou outra coisa',
  )

  // Dois colegas registram a mesma volta: só uma conta, e o conserto custa uma vez.
  const voltar = () => registrarEventoDoAtivo(naAssistencia, { tipo: 'manutencao-retorno', valorCentavos: 90_00 }, null)
  // Both calls start from the same snapshot of the radio. allSettled is needed because one of them
  // rejects, and the cost must end at 9000 cents, not 18000.
  const voltas = await Promise.allSettled([voltar(), voltar()])
  expect(voltas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(await radio()).toMatchObject({ estado: 'em-uso', custoManutencaoCentavos: 90_00 })
  // Either call may win, so the event id is taken from whichever was fulfilled.
  const volta = voltas.flatMap(feita => (feita.status === 'fulfilled' ? feita.value : []))[0]!
  // The charge has to match the return event: 900_00 against a return of 90_00 is refused, and the
  // equal amount on the next line passes.
  await expect(concluirOrdem(ordem!, volta, 900_00, null)).rejects.toMatchObject(NEGADO)
  await concluirOrdem(ordem!, volta, 90_00, null)
  expect((await ordens())[0]).toMatchObject({ situacao: 'concluida', cobradoCentavos: 90_00 })
  await expect(updateItem('patrimonio_os', ordem!.id, { cobradoCentavos: 1 })).rejects.toThrow('já foi concluída')

  // A volta estornada e escrita de novo, sem sinal: chega antes de o servidor reabrir a ordem.
  const escrever = (id: string, dados: Parameters<typeof montarEventoDoAtivo>[1]) =>
    banco
      .semGatilhos()
      .gravar(`${RAIZ}/ativos_eventos/${id}`, montarEventoDoAtivo(naAssistencia, dados, null, new Date().toISOString()))
  // Written with triggers off, so nothing on the server reopens the order between these steps.
  await escrever('volta-certa', { tipo: 'manutencao-retorno', valorCentavos: 900_00 })
  // The first return still stands, so a second return alone does not allow the order to be
  // concluded again.
  await expect(concluirOrdem(ordem!, 'volta-certa', 900_00, null)).rejects.toThrow('já foi concluída')
  await escrever('estorno', { tipo: 'estorno', estornaEventoId: volta })
  // Once the reversal of the first return exists, the same call goes through and the charge is
  // replaced by 90000 cents.
  await concluirOrdem(ordem!, 'volta-certa', 900_00, null)
  expect((await ordens())[0]).toMatchObject({ situacao: 'concluida', cobradoCentavos: 900_00 })
})

test('o papel guarda as linhas de quando saiu; depois só se anota, uma vez, que ninguém assinou', async () => {
  // Builds the paper from the radio's current state with false author data; the overrides are
  // applied after the totals are computed, which lets a test send figures that disagree with the
  // items.
  const emitir = async (id: string, mudancas: Partial<PapelDeDesmobilizacao> = {}) => {
    const papel = registroDoPapel({
      id,
      tipo: 'custodia',
      postoId: 'p1',
      postoNome: 'Portaria',
      clienteId: 'c1',
      clienteNome: 'Cliente',
      itens: [itemDoPapel(await radio(), 'custodia')],
      versao: 1,
      agoraMs: AGORA,
      porUid: 'x',
      porNome: 'Falso',
    })
    await setItem('patrimonio_papeis', id, { ...papel, ...mudancas })
  }
  const ler = async () => (await banco.ler<PapelDeDesmobilizacao>(`${RAIZ}/patrimonio_papeis/papel-1`))!
  // A total of 1 contradicts the single item worth 98000 cents.
  await expect(emitir('papel-1', { totalClienteCentavos: 1 })).rejects.toMatchObject(NEGADO)
  // Version 2 is refused while the post has no version 1.
  await expect(emitir('papel-1', { versao: 2 })).rejects.toMatchObject(NEGADO)
  await emitir('papel-1')
  const emitido = await ler()
  expect(emitido).toMatchObject({ codigo: 'CUS-PAPEL1', totalClienteCentavos: 980_00 })
  expect(emitido.emitidoPorNome).not.toBe('Falso')
  // A second paper with version 1 is refused while papel-1 stands; the same call passes at the
  // end, after papel-1 is cancelled.
  await expect(emitir('papel-2')).rejects.toMatchObject(NEGADO)

  await registrarEventoDoAtivo(
    await radio(),
    { tipo: 'transferencia', destino: { tipo: 'almoxarifado', id: null, nome: 'Almoxarifado' } },
    null,
  )
  // Called only to wait for the triggers, so the comparison that follows happens after the move
  // has taken effect.
  await radio()
  expect((await ler()).itens).toEqual(emitido.itens)
  await expect(updateItem('patrimonio_papeis', 'papel-1', { itens: [] })).rejects.toMatchObject(NEGADO)

  const recusar = (recusaMotivo: string) =>
    updateItem('patrimonio_papeis', 'papel-1', {
      situacao: 'recusado',
      recusaMotivo,
      recusaEm: new Date().toISOString(),
    })
  await recusar('sem-poderes')
  // The refusal to sign is recorded once; another reason cannot overwrite it, though cancelling is
  // still allowed.
  await expect(recusar('outro')).rejects.toMatchObject(NEGADO)
  await updateItem('patrimonio_papeis', 'papel-1', { situacao: 'cancelado' })
  await emitir('papel-2')
})

test('dois colegas não adiam a mesma explicação, nem apagam a lista um do outro', async () => {
  const faltas = () => banco.buscar<PromessaDeFalta>(`${RAIZ}/ativos_faltas`, {})
  const explicacao = { quantidade: 1, motivo: 'remanejado', detalhe: null, prazo: '2030-01-01' }
  await gravarPromessa('p1', 'Rádio HT', explicacao, null)
  // The closure reads promessa, declared on the next line. That works because adiar is first
  // called after the assignment; an earlier call would throw.
  const adiar = () => gravarPromessa('p1', 'Rádio HT', { ...explicacao, renovadaDe: promessa!.id, adiamentos: 1 }, null)
  const [promessa] = await faltas()
  await adiar()
  await expect(adiar()).rejects.toThrow('Esta falta já foi encerrada')
  // Exactly two records remain: the refused attempt left no extra open promise, because the new
  // record and the change to the old one share a batch.
  expect((await faltas()).map(({ situacao }) => situacao).sort()).toEqual(['aberta', 'renovada'])

  const tipos = { nomes: ['Rádio HT', 'Geladeira'], consumo: null }
  const linha = (categoria: string, quantidade: number) => ({ id: categoria, categoria, quantidade })
  const abertoAntes = { postoId: 'p1', linhas: [] }
  // 'radio ht' is stored under the official name 'Rádio HT'.
  await salvarPrevistoDoPosto(abertoAntes, [linha('radio ht', 4)], tipos)
  // This editor still holds the empty list it opened with, while the post now expects 4 radios, so
  // the save is refused and the list survives.
  await expect(salvarPrevistoDoPosto(abertoAntes, [linha('Geladeira', 1)], tipos)).rejects.toThrow(/Outra pessoa mudou/)
  expect(await banco.ler<Posto>(`${RAIZ}/postos/p1`)).toMatchObject({
    previstoBens: [{ categoria: 'Rádio HT', quantidade: 4 }],
  })
})

test('quem cuida dos bens diz quais o posto espera, e não muda mais nada nele', async () => {
  // The permissions are granted before signing in as this user.
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Colaborador}`, {
    permissoes: { papeisExtras: ['Suprimentos'], acoes: { patrimonioMover: true } },
  })
  await entrarNoTeste(servidor, 'Colaborador')
  const previstoBens = [{ categoria: 'Rádio HT', quantidade: 4 }]
  await updateItem('postos', 'p1', { previstoBens })
  expect(await banco.ler<Posto>(`${RAIZ}/postos/p1`)).toMatchObject({ previstoBens })
  // The same list is accepted alone but refused when a change of name travels with it.
  await expect(updateItem('postos', 'p1', { previstoBens, nome: 'Outro' })).rejects.toMatchObject(NEGADO)
})
