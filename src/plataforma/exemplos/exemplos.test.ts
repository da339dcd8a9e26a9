import { noServidor } from '@nuvem/cliente/funcoes'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { criarConta } from '@/contador/paraTestes'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarAtor } from '@/sessao/atual'
import { montarAtor } from '@/sessao/permissoes/ator'
import { COLECOES_COM_EXEMPLOS, type NomeDaColecao } from './ehDeExemplo'
import { gerarDadosDeExemplo } from './gerarDadosDeExemplo'
import {
  analisarDadosDeExemplo,
  apagarDadosDeExemplo,
  type GrupoDeLimpeza,
  gruposDeLimpeza,
  totalDaLimpeza,
} from './limparDadosDeExemplo'
import { registroDeExemplo } from './registroDeExemplo'
import { achados, limpezaConcluida, limpezaParada } from './textosDosExemplos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

const { uid, email, senha } = await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })
const equipe = new PaginaDeTeste(servidor.endereco)
afterAll(() => equipe.fechar())
await equipe.nuvem.autenticacao.entrar(email, senha)
equipe.nuvem.escolherAmbiente(AMBIENTE_DE_TESTE)
usarNuvem(equipe.nuvem)
ligarAmbiente(AMBIENTE_DE_TESTE)
ligarAtor(
  montarAtor({
    conta: { uid, email, tipo: 'pessoa', daEquipe: true, funcionarioId: null },
    orgId: AMBIENTE_DE_TESTE,
    perfil: null,
    grupos: [],
  }),
)

const contar = async () =>
  Object.fromEntries(
    await Promise.all(
      (Object.keys(COLECOES_COM_EXEMPLOS) as NomeDaColecao[]).map(
        async colecao => [colecao, await banco.contar(`${RAIZ}/${colecao}`)] as const,
      ),
    ),
  )
const quantos = (grupos: readonly GrupoDeLimpeza[]) =>
  Object.fromEntries(grupos.map(({ colecao, ids }) => [colecao, ids.length]))

const clienteId = await addItem('clientes', { nome: 'Padaria do Sul', cnpj: '11.222.333/0001-81', status: 'Ativo' })
const postoId = await addItem('postos', { nome: 'Loja', clienteId, status: 'Ativo' })
const funcionarioId = await addItem('funcionarios', { nome: 'Rita Prado', cpf: '529.982.247-25', status: 'Ativo' })
const SO_OS_DE_VERDADE = await contar()

test('o exemplo se acha pela etiqueta, pelo número inventado e por quem ele cita', () => {
  const registros = (dados: Record<string, object>) => new Map(Object.entries(dados)) as never
  const grupos = gruposDeLimpeza(
    new Map<NomeDaColecao, never>([
      ['clientes', registros({ c: { nome: 'Demo', demo: true }, real: { nome: 'Real' } })],
      ['postos', registros({ p: { nome: 'Portaria', clienteId: 'c' }, real: { nome: 'Loja', clienteId: 'real' } })],
      ['funcionarios', registros({ f: { cpf: '111.222.333-04' }, real: { cpf: '11122233304' } })],
      ['escalas', registros({ e: { funcionarioId: 'real', postoId: 'p' } })],
      ['faturas', registros({ f: { clienteId: 'c' }, real: { clienteId: 'real' } })],
      ['despesas', registros({ d: { postoId: 'p' }, real: {} })],
      ['chamados', registros({ c: { postoId: 'p', clienteId: 'c' } })],
      ['avisos', registros({ real: { titulo: 'Feriado' } })],
    ]),
  )
  expect(grupos.map(({ colecao, ids, nomes }) => [colecao, ids, nomes])).toEqual([
    ['clientes', ['c'], ['Demo']],
    ['postos', ['p'], ['Portaria']],
    ['funcionarios', ['f'], ['f']],
    ['escalas', ['e'], undefined],
    ['faturas', ['f'], undefined],
    ['despesas', ['d'], undefined],
    ['chamados', ['c'], undefined],
  ])
})

test('os exemplos entram uma vez só, e saem sem levar nada do que é de verdade', async () => {
  const etapas: string[] = []
  await gerarDadosDeExemplo(etapa => etapas.push(etapa))
  expect(etapas).toHaveLength(4)
  const comExemplos = await contar()
  await expect(gerarDadosDeExemplo(() => {})).rejects.toThrow('Os dados de exemplo já existem neste ambiente')
  expect(await contar()).toEqual(comExemplos)
  expect(await banco.buscar(`${RAIZ}/ocorrencias`)).toContainEqual(
    expect.objectContaining({ status: 'Falta', data: hoje() }),
  )

  // O estoque antigo vira material do almoxarifado, com saldo e movimento.
  await chamarAlmoxarifado({ acao: 'migrarEstoqueAntigo' })
  expect(await banco.contar(`${RAIZ}/almox_movimentos`)).toBe(3)

  await servidor.gatilhos.esperar()
  const grupos = await analisarDadosDeExemplo()
  expect(quantos(grupos)).toEqual({
    clientes: 2,
    postos: 3,
    funcionarios: 8,
    escalas: 8,
    pontos: 6,
    ocorrencias: 2,
    faturas: 2,
    despesas: 2,
    auditorias: 2,
    chamados: 1,
    avisos: 1,
    estoque: 3,
  })
  const contados: number[] = []
  expect(await apagarDadosDeExemplo(grupos, feitos => contados.push(feitos))).toEqual([])
  expect(contados.at(-1)).toBe(totalDaLimpeza(grupos))
  expect(await contar()).toEqual(SO_OS_DE_VERDADE)
  for (const colecao of ['almox_itens', 'almox_saldos', 'almox_movimentos', 'almox_documentos', 'ocorrencias_detalhe'])
    expect([colecao, await banco.contar(`${RAIZ}/${colecao}`)]).toEqual([colecao, 0])
  expect(await analisarDadosDeExemplo()).toEqual([])
})

test('a limpeza para na primeira falha e recomeça dali; quem já tem histórico fica', async () => {
  await gerarDadosDeExemplo(() => {})
  const grupos = await analisarDadosDeExemplo()
  const pessoas = grupos.find(({ colecao }) => colecao === 'funcionarios')!
  await banco.gravar(`${RAIZ}/ferias/f1`, { funcionarioId: pessoas.ids[0], inicio: '2026-01-05' })
  await banco.gravar(`${RAIZ}/faturas/de-verdade`, { clienteId, valorCentavos: 100 })
  const comEngano = grupos.map(grupo =>
    grupo.colecao === 'faturas' ? { ...grupo, ids: [...grupo.ids, 'de-verdade'] } : grupo,
  )
  let feitos = 0
  const contarFeitos = (n: number) => {
    feitos = n
  }
  await expect(apagarDadosDeExemplo(comEngano, contarFeitos)).rejects.toThrow('não é de exemplo')
  expect(feitos).toBe(6 + 2 + 8 + 2)

  const resto = await analisarDadosDeExemplo()
  expect(totalDaLimpeza(resto)).toBe(totalDaLimpeza(grupos) - feitos)
  expect(await apagarDadosDeExemplo(resto, contarFeitos)).toEqual([pessoas.nomes![0]])
  expect(feitos).toBe(totalDaLimpeza(resto) - 1)
  expect(await banco.ler(`${RAIZ}/faturas/de-verdade`)).not.toBeNull()
})

test('o exemplo pago pelo caixa devolve o dinheiro ao sair, e a fatura com nota de verdade não sai', async () => {
  await banco.apagar(`${RAIZ}/ferias/f1`)
  await apagarDadosDeExemplo(await analisarDadosDeExemplo(), () => {})
  await gerarDadosDeExemplo(() => {})
  const doExemplo = async (colecao: 'despesas' | 'faturas') =>
    (await analisarDadosDeExemplo()).find(grupo => grupo.colecao === colecao)!.ids[0]!
  const despesaId = await doExemplo('despesas')
  const faturaId = await doExemplo('faturas')
  await banco.gravar(`${RAIZ}/contas_financeiras/gaveta`, { apelido: 'Gaveta', tipo: 'caixinha' })
  const pago = { contaId: 'gaveta', tipo: 'pagamento', valorCentavos: 500_00, dia: hoje(), em: '2026-01-05T10:00:00Z' }
  await banco.gravar(`${RAIZ}/caixa_movimentos/m`, { ...pago, despesaId })
  await registroDeExemplo({ acao: 'apagar', colecao: 'despesas', id: despesaId })
  expect(await banco.buscar(`${RAIZ}/caixa_movimentos`)).toContainEqual(
    expect.objectContaining({ tipo: 'recebimento', valorCentavos: 500_00, despesaId }),
  )

  await banco.gravar(`${RAIZ}/notas_fiscais/n`, { faturaId, ambiente: 'producao', situacao: 'autorizada' })
  const apagarFatura = () => registroDeExemplo({ acao: 'apagar', colecao: 'faturas', id: faturaId })
  await expect(apagarFatura()).rejects.toThrow('NFS-e autorizada')
  await banco.apagar(`${RAIZ}/notas_fiscais/n`)
  await apagarFatura()
})

test('o exemplo que ganhou um documento de verdade fica, com os postos e a lotação dele', async () => {
  const [lotacao] = await banco.buscar<{ funcionarioId: string; postoId: string }>(`${RAIZ}/escalas`)
  const posto = (await banco.ler<{ clienteId: string }>(`${RAIZ}/postos/${lotacao!.postoId}`))!
  const ficam = [
    ['clientes', posto.clienteId],
    ['postos', lotacao!.postoId],
    ['funcionarios', lotacao!.funcionarioId],
    ['escalas', lotacao!.id],
  ] as const
  const achados = async () => {
    const grupos = await analisarDadosDeExemplo()
    return ficam.map(([colecao, id]) => grupos.some(grupo => grupo.colecao === colecao && grupo.ids.includes(id)))
  }
  await updateItem('clientes', posto.clienteId, { nome: 'Hospital do Vale' })
  await servidor.gatilhos.esperar()
  expect(await achados()).toEqual([true, true, true, true])
  await updateItem('clientes', posto.clienteId, { cnpj: '11.444.777/0001-61' })
  await updateItem('funcionarios', lotacao!.funcionarioId, { cpf: '111.444.777-35' })
  await servidor.gatilhos.esperar()
  expect(await achados()).toEqual([false, false, false, false])
})

test('quem sai do cliente a meio não leva o resto dos exemplos para outro ambiente', async () => {
  await apagarDadosDeExemplo(await analisarDadosDeExemplo(), () => {})
  const sairNoFinanceiro = (etapa: string) => etapa.startsWith('Gerando financeiro') && ligarAmbiente('outro')
  await expect(gerarDadosDeExemplo(sairNoFinanceiro)).rejects.toThrow('saiu deste ambiente')
  ligarAmbiente(AMBIENTE_DE_TESTE)
  const grupos = await analisarDadosDeExemplo()
  expect(grupos.map(({ colecao }) => colecao)).toEqual(['clientes', 'postos'])
})

test('só a equipe da plataforma grava exemplos, e nenhum fala de um registro de verdade', async () => {
  const pedido = { acao: 'gravar', id: 'x', qual: 0 } as const
  await expect(registroDeExemplo({ ...pedido, colecao: 'faturas', donos: { clienteId } })).rejects.toThrow(
    'outros exemplos',
  )
  await expect(registroDeExemplo({ ...pedido, colecao: 'pontos', donos: { funcionarioId, postoId } })).rejects.toThrow(
    'outros exemplos',
  )
  const admin = new PaginaDeTeste(servidor.endereco)
  await admin.nuvem.autenticacao.entrar(servidor.emailDe('Admin'), 'senha-de-teste')
  const doAdmin = noServidor<typeof import('./servidor/registroDeExemplo.funcao')>('registroDeExemplo', {
    nuvem: admin.nuvem,
  })
  await expect(doAdmin({ ...pedido, colecao: 'avisos', donos: {} })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  await admin.fechar()
})

test('só um ambiente de demonstração se semeia, e só por quem o atende', async () => {
  const semear = noServidor<typeof import('./servidor/demonstracaoAcao.funcao')>('demonstracaoAcao')
  await expect(semear({ acao: 'semear', orgId: AMBIENTE_DE_TESTE })).rejects.toThrow('Só um ambiente de demonstração')
  await banco.gravar('orgs/vitrine', { nome: 'Vitrine', demonstracao: true })
  // Gerar de verdade os exemplos de todas as salas é de outro teste, e leva tempo.
  vi.spyOn(servidor.trabalhos, 'fazer').mockImplementationOnce(async (_, pedido, { aoReceber } = {}) => {
    expect(pedido).toEqual({ hoje: hoje(), ambiente: 'vitrine', modulo: 'frota' })
    const carro = { colecao: 'veiculos', id: 'carro', dados: { placa: 'ABC1D23' } }
    await aoReceber?.({ modulo: 'frota', documentos: [carro] } as never)
    return undefined as never
  })
  expect(await semear({ acao: 'semear', orgId: 'vitrine', modulo: 'frota' })).toEqual({
    modulos: [{ modulo: 'frota', documentos: 1 }],
    total: 1,
  })
  expect(await banco.contar('orgs/vitrine/veiculos')).toBe(1)

  const daVitrine = await criarConta(servidor, 'vendas@plataforma.example', { equipe: AMBIENTE_DE_TESTE })
  const pagina = new PaginaDeTeste(servidor.endereco)
  await pagina.nuvem.autenticacao.entrar(daVitrine.email, daVitrine.senha)
  const semearDeFora = noServidor<typeof import('./servidor/demonstracaoAcao.funcao')>('demonstracaoAcao', {
    nuvem: pagina.nuvem,
  })
  await expect(semearDeFora({ acao: 'semear', orgId: 'vitrine' })).rejects.toMatchObject({ code: 'permission-denied' })
  await pagina.fechar()
})

test.each([
  [achados(0), '✅ Nenhum dado de demonstração encontrado — o sistema já está limpo.'],
  [achados(1), 'Encontrei 1 registro de demonstração. Revise a lista e confirme para apagar.'],
  [
    limpezaConcluida(1, []),
    '✅ Limpeza concluída: 1 registro de demonstração removido. O sistema está pronto para produção.',
  ],
  [
    limpezaConcluida(12, ['Ana', 'Bia']),
    '✅ Limpeza concluída: 12 registros de demonstração removidos. 2 fichas ficaram porque ainda têm histórico — exclua pela ficha: Ana, Bia.',
  ],
  [
    limpezaParada(new Error('Disco cheio.'), 22, 40),
    'Erro após 22/40: Disco cheio. — rode a análise de novo para continuar de onde parou.',
  ],
])('diz %s', (dito, esperado) => expect(dito).toBe(esperado))
