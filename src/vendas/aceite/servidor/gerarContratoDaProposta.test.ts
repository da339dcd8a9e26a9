/*
 * Runs the contract generator against a test server, looking at the stored contracts, posts and
 * proposals as well as at the replies. All the tests share one database and run in order, and some
 * lean on what earlier ones left: the number taken by the first is the one repeated later, and the
 * companies created midway decide who executes the contracts that follow. Proposals have their own
 * ids, so results are looked up by proposal.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import { retencoesDoContrato } from '@/faturamento/retencoes/calcularRetencoes'
import type { Contrato } from '@/faturamento/tipos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Proposta } from '../../propostas/tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
await banco.gravar(`${RAIZ}/clientes/cli`, { nome: 'Clube' })

const gerar = noServidor<typeof import('./gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
const lerProposta = (id: string) => banco.ler<Proposta>(`${RAIZ}/propostas/${id}`)
/**
 * Searches by the proposal of origin rather than by the proposal's link, so duplicates and
 * contracts left without a link would show up.
 */
const contratosDe = (id: string) =>
  banco.buscar<Contrato>(`${RAIZ}/contratos`, { filtros: [['propostaOrigemId', '==', id]] })
const postosDe = (id: string) => banco.buscar<Posto>(`${RAIZ}/postos`, { filtros: [['contratoId', '==', id]] })

/**
 * The number follows the id, which keeps contract numbers apart unless a test overrides it on
 * purpose. Fields in resto replace the defaults whole, including nested ones such as aceite.
 */
const aceitar = (id: string, resto: Partial<Proposta> = {}) =>
  banco.gravar(`${RAIZ}/propostas/${id}`, {
    numero: `2026/${id}`,
    status: 'Aceita',
    clienteId: 'cli',
    itens: [{ cargo: 'Porteiro', quantidade: 2, modo: 'pessoas', jornada: '12x36' }],
    aceite: { nome: 'Dora', totalMensalCentavos: 900_000, em: '2026-12-09T12:00:00Z' },
    ...resto,
  })

test('clicado em dois navegadores, é um contrato e um posto', async () => {
  // The proposal has no client, so the one from the lead has to serve, and must also end up
  // written in the proposal.
  await aceitar('dois', { clienteId: '' })
  const pedido = { propostaId: 'dois', clienteIdDoLead: 'cli' }
  // Three calls at once compete for the same proposal; the transaction has to let one create and
  // make the others find its contract.
  const respostas = await Promise.all([gerar(pedido), gerar(pedido), gerar(pedido)])
  const [contrato, ...outros] = await contratosDe('dois')
  expect(outros).toEqual([])
  expect(respostas.map(({ contratoId }) => contratoId)).toEqual(Array(3).fill(contrato!.id))
  // One reply alone may claim to have created something; the other two carry the same id with
  // jaExistia: true.
  expect(respostas.filter(({ jaExistia }) => !jaExistia)).toEqual([
    { contratoId: contrato!.id, numero: 'C-2026/dois', criouPosto: true, jaExistia: false },
  ])
  expect(await postosDe(contrato!.id)).toMatchObject([{ clienteId: 'cli', previstos: [{ quantidade: 2 }] }])
  expect(await lerProposta('dois')).toMatchObject({ clienteId: 'cli', contratoGeradoId: contrato!.id })
})

test('um contrato que ficou sem o posto ganha só o que falta', async () => {
  await aceitar('meio')
  // A contract with neither locations nor a post, and a proposal that does not know about it: the
  // state left by a run that stopped midway.
  await banco.gravar(`${RAIZ}/contratos/velho`, { numero: 'CT-9', clienteId: 'cli', propostaOrigemId: 'meio' })
  expect(await gerar({ propostaId: 'meio' })).toEqual({
    contratoId: 'velho',
    numero: 'CT-9',
    criouPosto: true,
    jaExistia: true,
  })
  // The old contract keeps its id and its number CT-9, and the proposal is linked to it.
  expect((await lerProposta('meio'))?.contratoGeradoId).toBe('velho')
})

test('no posto que o cliente já tem, o contrato põe-no entre os seus locais e não nasce outro', async () => {
  const posto = { nome: 'Sítio Recanto do Vale', clienteId: 'cli', contratoId: 'antigo', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/postos/sitio`, posto)
  await banco.gravar(`${RAIZ}/oportunidades/lead`, { nome: 'Clube', responsavelUid: 'ana', responsavel: 'Ana' })
  await aceitar('renova', { oportunidadeId: 'lead' })
  const pedido = { propostaId: 'renova', inicio: '2026-11-09', continuaNoPostoId: 'sitio' }
  const { contratoId, ...resposta } = await gerar(pedido)
  expect(resposta).toMatchObject({ criouPosto: false, continuaNoPosto: posto.nome })
  const locais = [{ postoId: 'sitio', postoNome: posto.nome }]
  expect(await contratosDe('renova')).toMatchObject([
    { vigenciaInicio: '2026-11-09', enderecos: locais, vendedorId: 'ana', vendedorNome: 'Ana' },
  ])
  // Com a ligação perdida, a segunda vez acha-o entre os locais.
  await banco.atualizar(`${RAIZ}/propostas/renova`, { contratoGeradoId: '' })
  // This time no post is named in the request. The contract is found by its origin, and the
  // location it already holds is what prevents a second post.
  expect(await gerar({ propostaId: 'renova' })).toMatchObject({ contratoId, criouPosto: false, jaExistia: true })
  // The post still belongs to the contract it had before; the new one mentions it among its
  // locations without taking it over.
  expect(await postosDe(contratoId)).toEqual([])

  await aceitar('alheio')
  // Each round leaves one reason to refuse: first the post is inactive, then it is active again
  // but belongs to another client.
  for (const mudanca of [{ status: 'Inativo' }, { status: 'Ativo', clienteId: 'outro' }]) {
    await banco.atualizar(`${RAIZ}/postos/sitio`, mudanca)
    await expect(gerar({ ...pedido, propostaId: 'alheio' })).rejects.toThrow('já não está ativo neste cliente')
  }
  expect(await contratosDe('alheio')).toEqual([])
})

test('o contrato que continua outro retém o que aquele retinha, e vence no mesmo dia', async () => {
  // Terms the new contract must inherit from the previous one. The price is not among them: it
  // comes from what was accepted in the proposal.
  const termos = {
    ...{ diaVencimento: 20, retencoes: { inssRetido: true }, faturamento: { observacoes: 'Empenho 2026NE41' } },
    ...{ fiscal: { servicoId: 'vigilancia' }, administracaoPublica: true },
  }
  await banco.gravar(`${RAIZ}/contratos/de-antes`, { numero: 'CT-0012', clienteId: 'cli', empresaId: 'sul', ...termos })
  // The post points to the earlier contract, and that is how the generator reaches the terms to
  // carry over.
  await banco.gravar(`${RAIZ}/postos/torre`, { nome: 'Torre', clienteId: 'cli', contratoId: 'de-antes' })
  await banco.gravar(`${RAIZ}/empresas/sul`, { nome: 'Sul' })
  await aceitar('termos', { aceite: { nome: 'Dora', totalMensalCentavos: 10_000_00, em: '2026-12-09T12:00:00Z' } })
  await gerar({ propostaId: 'termos', continuaNoPostoId: 'torre' })
  const [novo] = await contratosDe('termos')
  expect(novo).toMatchObject({ ...termos, empresaId: 'sul', valorMensalCentavos: 10_000_00 })
  const { gravadas } = retencoesDoContrato(10_000_00, novo!, { emissao: '2027-01-31', vencimento: '2027-02-20' })
  // The inherited INSS withholding takes 11% of 10,000.00, which is 1,100.00, and nothing else is
  // retained.
  expect(gravadas?.totalRetidoCentavos).toBe(1_100_00)
})

test('num grupo, o contrato que não diz quem o executa pergunta-o; com uma só empresa ativa, é ela', async () => {
  await banco.gravar(`${RAIZ}/empresas/sul`, { nome: 'Sul' })
  await banco.gravar(`${RAIZ}/empresas/norte`, { nome: 'Norte' })
  await aceitar('grupo')
  // Two companies are active and none was chosen, so the generator has to ask instead of picking
  // one.
  await expect(gerar({ propostaId: 'grupo' })).rejects.toThrow('Escolha qual empresa do grupo executa este contrato.')
  await gerar({ propostaId: 'grupo', empresaId: 'norte' })
  await banco.atualizar(`${RAIZ}/empresas/norte`, { ativo: false })
  await aceitar('sozinha')
  // The request still names norte, which has just been made inactive; the contract goes to sul,
  // the one company left active.
  await gerar({ propostaId: 'sozinha', empresaId: 'norte' })
  const quemExecuta = async (id: string) => (await contratosDe(id)).map(({ empresaId }) => empresaId)
  expect([await quemExecuta('grupo'), await quemExecuta('sozinha')]).toEqual([['norte'], ['sul']])
})

test('o que não dá para criar não deixa nada pela metade', async () => {
  // C-2026/dois was taken by the contract of the first test, so this case depends on that one
  // having run.
  await aceitar('repetida', { numero: '2026/dois' })
  await expect(gerar({ propostaId: 'repetida' })).rejects.toThrow('Já existe outro contrato com o número C-2026/dois')
  await aceitar('recusada', { status: 'Recusada' })
  await expect(gerar({ propostaId: 'recusada' })).rejects.toThrow('Só proposta aceita vira contrato')
  await expect(gerar({ propostaId: 'nenhuma' })).rejects.toThrow('pode ter sido excluída')
  // Both the clash found late and the refusal found early must leave no contract behind.
  expect([...(await contratosDe('repetida')), ...(await contratosDe('recusada'))]).toEqual([])
})

test('do cliente cadastrado duas vezes excluiu-se o da proposta: o contrato é do que ficou, venha da proposta ou do lead', async () => {
  await banco.gravar(`${RAIZ}/clientes/ficou`, { nome: 'Clube' })
  const itens = [{ cargo: 'Porteiro', quantidade: 1, jornada: '12x36' }]
  // No client is ever stored under this id, so the proposal and its sent paper both point to
  // someone who is gone.
  const doExcluido = {
    clienteId: 'excluido',
    papelEnviado: { itens, clienteId: 'excluido' } as Proposta['papelEnviado'],
  }
  // Returns the client seen by the contract, by the post and by the proposal, which must be the
  // same in all three.
  const deQuem = async (id: string, clienteIdDoLead = '') => {
    const { contratoId } = await gerar({ propostaId: id, clienteIdDoLead, empresaId: 'sul' })
    const { clienteId } = (await contratosDe(id))[0]!
    return [clienteId, (await postosDe(contratoId))[0]?.clienteId, (await lerProposta(id))?.clienteId]
  }
  await aceitar('sumiu', doExcluido)
  // With no lead to offer another client, no candidate is left and the generator refuses.
  await expect(deQuem('sumiu')).rejects.toThrow('Cadastre o cliente primeiro')
  expect(await contratosDe('sumiu')).toEqual([])
  expect(await deQuem('sumiu', 'ficou')).toEqual(['ficou', 'ficou', 'ficou'])
  await aceitar('escolhido', { ...doExcluido, clienteId: 'ficou' })
  // The paper still names the deleted client, but the proposal's own comes before the lead's, so
  // ficou wins over cli.
  expect(await deQuem('escolhido', 'cli')).toEqual(['ficou', 'ficou', 'ficou'])
})

test('quem só cuida de um cliente não faz o contrato de outro, ainda que a proposta tenha mudado de cliente', async () => {
  // The restriction is stored before signing in, so that the session opened next already carries
  // it.
  await banco.gravar(`${RAIZ}/usuarios/${servidor.uids.Admin}`, {
    role: 'Admin',
    ativo: true,
    permissoes: { clientesPermitidos: ['seu'] },
  })
  const { nuvem } = await entrarNoTeste(servidor, 'Admin')
  const itens = [{ cargo: 'Porteiro', quantidade: 1, jornada: '12x36' }]
  // The proposal's client is within reach, but the sent paper names cli and the contract would be
  // theirs. The expected message is the one from the check made on the planned contract, not on
  // the proposal.
  await aceitar('alheia', { clienteId: 'seu', papelEnviado: { itens, clienteId: 'cli' } as Proposta['papelEnviado'] })
  await expect(noServidor('gerarContratoDaProposta', { nuvem })({ propostaId: 'alheia' } as never)).rejects.toThrow(
    'o seu acesso não alcança',
  )
})
