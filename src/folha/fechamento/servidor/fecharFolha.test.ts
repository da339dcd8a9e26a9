import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { calcularMes } from '../../calculo/calcularMes'
import { calcularMesEmLinhas } from '../../calculo/servidor/calcularMesEmLinhas'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { FOLHA_COM_LINHAS, VERSAO_COM_LINHAS } from '../../folhaFechada'
import { checkupDoMes } from '../../previa/checkupDoMes'
import { assinaturaDasLinhas, linhaAFechar, planoDoFechamento } from '../planoDoFechamento'
import { fecharFolha, mudarFechamento } from '../usePedidoDoFechamento'
import { comecarALeitura, quemMudou } from './quemMudou'

const enquantoSeFaz = vi.hoisted(() => ({ aConta: null as (() => Promise<unknown>) | null }))
vi.mock('../../calculo/servidor/mesDaFolha', async original => {
  const daFolha = await original<typeof import('../../calculo/servidor/mesDaFolha')>()
  return {
    async lerMesDaFolha(...pedido: Parameters<typeof daFolha.lerMesDaFolha>) {
      const lido = await daFolha.lerMesDaFolha(...pedido)
      const gravar = enquantoSeFaz.aConta
      enquantoSeFaz.aConta = null
      await gravar?.()
      return lido
    },
  }
})

vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-11-26T15:00:00Z') })
afterAll(() => vi.useRealTimers())

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

const MOTIVO = 'corrigir o que foi pago'
const gravar = (caminho: string, dados: object) => banco.semGatilhos().mesclar(`${RAIZ}/${caminho}`, dados)
const lerFolha = async (id: string) => (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id))!
const salarios = ({ linhas }: { linhas: { r: { salarioBase: number } }[] }) => linhas.map(({ r }) => r.salarioBase)
const doMes = (colecao: string, competencia: string) =>
  banco.buscar<{ funcionarioId: string }>(`${RAIZ}/${colecao}`, { filtros: [['competencia', '==', competencia]] })
const lancar = (id: string, competencia: string, funcionarioId: string, resto: object = {}) =>
  gravar(`lancamentos_previa/${id}`, {
    competencia,
    funcionarioId,
    empresaId: 'e1',
    situacao: 'ativo',
    origem: 'avulso',
    criadoEm: id,
    natureza: 'gratificacao',
    valorCentavos: 100_00,
    descricao: 'Liderança',
    referencia: null,
    ...resto,
  })

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const nome of ['Ana', 'Bia'])
  await gravar(`funcionarios/${nome}`, {
    nome,
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2024-01-10',
    salarioCentavos: 3000_00,
  })

/** O pedido de quem olha a Prévia agora. */
async function visto(competencia: string, escolhidos?: string[], empresaId: string | null = 'e1') {
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId, hoje: hoje() })
  const plano = planoDoFechamento(contexto, escolhidos)
  const mes = await calcularMes(contexto)
  const assinatura = assinaturaDasLinhas(mes.pessoas.map(pessoa => linhaAFechar(plano, pessoa)))
  const ressalvas = checkupDoMes(contexto, mes).ressalvas.map(({ chave }) => chave)
  return { competencia, empresaId, escolhidos, assinatura, ressalvas }
}

test('de dois que fecham juntos, um só grava; o mês de todas não fecha por cima, e página nenhuma o regrava', async () => {
  await entrarNoTeste(servidor, 'RH')
  const pedido = { ...(await visto('2026-03')), pagamentoEm: '5/4/2026' }
  const [deTodas, desfechos] = [
    await visto('2026-03', undefined, null),
    await Promise.allSettled([fecharFolha(pedido), fecharFolha(pedido)]),
  ]
  expect(desfechos.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  await expect(fecharFolha(deTodas)).rejects.toThrow('já está fechada')
  await expect(setItem('folhas_fechadas', '2026-03__e1', { totalLiquidoCentavos: 1 })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  const folha = await lerFolha('2026-03__e1')
  expect(folha).toMatchObject({ pagamentoEm: '2026-04-05', totalLiquidoCentavos: 2 * folha.linhas[0]!.r.liquido })
  await servidor.gatilhos.esperar()
  expect(await doMes('recados_do_mes_fechado', '2026-03')).toEqual([])
})

test('não fecha o que quem pede não viu, e diz quem mudou', async () => {
  await entrarNoTeste(servidor, 'RH')
  const pedido = await visto('2026-04')
  await lancar('abril', '2026-04', 'Bia')
  await expect(fecharFolha(pedido)).rejects.toMatchObject({
    code: 'failed-precondition',
    details: { mudaram: ['Bia'] },
  })
  expect(await doMes('folhas_fechadas_linhas', '2026-04')).toEqual([])
})

test.each([
  ['Financeiro', '2026-05', MOTIVO, 'permission-denied'],
  ['RH', '2026-11', MOTIVO, 'failed-precondition'],
  ['Admin', '2026-11', 'curto', 'failed-precondition'],
  ['Admin', '2026-12', MOTIVO, 'failed-precondition'],
] as const)('%s não fecha %s com o motivo "%s"', async (papel, mes, motivoAntecipado, code) => {
  await entrarNoTeste(servidor, papel)
  await expect(fecharFolha({ ...(await visto(mes)), motivoAntecipado })).rejects.toMatchObject({ code })
})

test('reaberto, o que foi pago vira versão; quem não foi marcado fica com a linha e vai ao painel de diferenças', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2026-06'))
  const paga = await lerFolha(id)
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  for (const nome of ['Ana', 'Bia']) await lancar(`junho-${nome}`, '2026-06', nome)
  await gravar('funcionarios/Ana', { salarioCentavos: 4000_00 })
  await fecharFolha(await visto('2026-06', ['Ana']))
  await gravar('funcionarios/Ana', { salarioCentavos: 3000_00 })

  const nova = await lerFolha(id)
  expect(salarios(nova)).toEqual([3000_00, 3000_00])
  expect(nova.linhas.map(({ r }) => r.lancamentos.length)).toEqual([1, 0])
  const [versao] = await doMes('folhas_fechadas_versoes', '2026-06')
  expect((await lerComLinhas(banco, AMBIENTE_DE_TESTE, VERSAO_COM_LINHAS, versao!.id))?.linhas).toEqual(paga.linhas)
  await servidor.gatilhos.esperar()
  expect((await doMes('recados_do_mes_fechado', '2026-06')).map(r => r.funcionarioId)).toContain('Bia')
})

test('uma pessoa reaberta fecha de novo uma vez só, sem mexer nas outras', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2026-07'))
  const paga = await lerFolha(id)
  await servidor.gatilhos.esperar()
  await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Bia', motivo: MOTIVO })
  const fechar = async (assinatura: string) =>
    mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Bia', assinatura })
  const antes = (await visto('2026-07')).assinatura.Bia!
  for (const nome of ['Ana', 'Bia']) await lancar(`julho-${nome}`, '2026-07', nome)
  await expect(fechar(antes)).rejects.toThrow('mudou desde que você a viu')
  const agora = (await visto('2026-07')).assinatura.Bia!
  expect(await fechar(agora)).toMatchObject({ fechadaEm: paga.fechadaEm, pessoasReabertas: [] })
  await expect(fechar(agora)).rejects.toThrow('Esta pessoa não está reaberta nesta folha.')
  const { linhas, totalLiquidoCentavos } = await lerFolha(id)
  expect(linhas[0]).toEqual(paga.linhas[0])
  expect(totalLiquidoCentavos).toBe(linhas[0]!.r.liquido + linhas[1]!.r.liquido)
  expect(await doMes('folhas_fechadas_versoes_linhas', '2026-07')).toMatchObject([{ linha: paga.linhas[1] }])
  await servidor.gatilhos.esperar()
  expect(await doMes('recados_do_mes_fechado', '2026-07')).toEqual([])
})

test('o afastamento que chegou depois do pagamento só se refaz com a permissão', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2026-01'))
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  const periodo = { inicio: '2026-01-05', fim: '2026-01-29', fimBusca: '2026-01-29', motivo: 'inss-doenca' }
  await gravar('escalas_zeradas/ana', { funcionarioId: 'Ana', ...periodo })
  await expect(fecharFolha(await visto('2026-01'))).rejects.toThrow('Ana: o afastamento mudou depois do pagamento')
  await entrarNoTeste(servidor, 'Admin')
  await fecharFolha(await visto('2026-01'))
  expect(salarios(await lerFolha(id))).toEqual([2000_00, 3000_00])
})

test('quem mudou de empresa depois de pago não recebe o mês outra vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  const daPrimeira = await visto('2026-08')
  await fecharFolha(daPrimeira)
  await gravar('empresas/e2', { nome: 'Beta', cnpj: '12ABC34501DE35' })
  await gravar('funcionarios/Bia', { empresaId: 'e2' })
  await gravar('funcionarios/Caio', { nome: 'Caio', empresaId: 'e2', admissao: '2024-01-10', salarioCentavos: 3000_00 })
  const daSegunda = await visto('2026-08', undefined, 'e2')
  const comABia = { ...daSegunda.assinatura, Bia: daPrimeira.assinatura.Bia! }
  await expect(fecharFolha({ ...daSegunda, assinatura: comABia })).rejects.toThrow('este mês já foi pago')
  expect(await fecharFolha(daSegunda)).toMatchObject({ pessoas: 1 })
  await gravar('funcionarios/Bia', { empresaId: 'e1' })
})

test('quem só cuida de outra empresa não fecha nem reabre esta', async () => {
  const limitar = (empresasPermitidas: string[]) =>
    gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
  await limitar(['e2'])
  await entrarNoTeste(servidor, 'RH')
  const negado = { code: 'permission-denied' }
  await expect(fecharFolha(await visto('2026-09'))).rejects.toMatchObject(negado)
  await expect(mudarFechamento({ id: '2026-03__e1', acao: 'reabrir', motivo: MOTIVO })).rejects.toMatchObject(negado)
  await limitar([])
})

test('fechado antes do fim e de novo no mês seguinte, o corte continua o mesmo', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const { id } = await fecharFolha({ ...(await visto('2026-11')), motivoAntecipado: MOTIVO })
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  vi.setSystemTime('2026-12-04T15:00:00Z')
  await entrarNoTeste(servidor, 'RH')
  await fecharFolha(await visto('2026-11'))
  expect(await lerFolha(id)).toMatchObject({
    apuradoAte: '2026-11-25',
    antecipada: { motivo: MOTIVO },
    reabertaEm: null,
  })
})

test.each<[string, string, object, string[]]>([
  ['2025-08', 'funcionarios/Ana', { salarioCentavos: 3500_00 }, ['Ana']],
  ['2025-09', 'frequencia_ajustes/f', { funcionarioId: 'Bia', data: '2025-09-09', status: 'falta' }, ['Bia']],
  ['2025-10', 'empresas/e1', { encargos: { fgtsPct: 2 } }, ['Ana', 'Bia']],
  ['2025-11', 'clientes/c', { nome: 'Condomínio' }, []],
])(
  'fechando %s, %s muda enquanto a conta é feita: quem ela muda vai ao painel',
  async (mes, caminho, dados, avisados) => {
    await entrarNoTeste(servidor, 'RH')
    const pedido = await visto(mes)
    enquantoSeFaz.aConta = () => gravar(caminho, dados)
    await fecharFolha(pedido)
    await servidor.gatilhos.esperar()
    expect((await doMes('recados_do_mes_fechado', mes)).map(r => r.funcionarioId).sort()).toEqual(avisados)
  },
)

test.each([
  ...['config/dp', 'postos/p', 'contratos/c', 'empresas/e1', 'sindicatos/s', 'instrumentos/i', 'folhas_fechadas/x'].map(
    caminho => `${RAIZ}/${caminho}`,
  ),
  'convencoes/c',
  'fiscal_global_valores/v',
])('%s é de todos: refaz-se a conta inteira', async caminho => {
  const mudou = async () => quemMudou(banco, AMBIENTE_DE_TESTE, '2025-08__e1', leitura)
  const leitura = await comecarALeitura(banco, AMBIENTE_DE_TESTE)
  await gravar('funcionarios/Ana', { apelido: caminho })
  expect(await mudou()).toEqual(new Set(['Ana']))
  await banco.semGatilhos().mesclar(caminho, { visto: caminho })
  expect(await mudou()).toBeNull()
  expect(await quemMudou(banco, AMBIENTE_DE_TESTE, '2025-08__e1', { ...leitura, dia: '2025-08-01' })).toBeNull()
})

test('repartida por linhas de trabalho, com as batidas por abrir, a conta é a mesma', async () => {
  for (const funcionarioId of ['Ana', 'Bia'])
    for (const { id, ...batida } of batidasDoTexto('E08:00 S19:00', '2026-01-14'))
      await gravar(`pontos/${funcionarioId}-${id}`, { ...batida, funcionarioId, chegouTarde: true })
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
    competencia: '2026-01',
    empresaId: 'e1',
    hoje: hoje(),
  })
  vi.spyOn(servidor.trabalhos, 'partesPara').mockReturnValue(2)
  const emLinhas = await calcularMesEmLinhas(contexto, servidor.trabalhos, AMBIENTE_DE_TESTE)
  expect(emLinhas).toEqual(await calcularMes(contexto))
  expect(emLinhas.pessoas.map(({ batidasTardias }) => batidasTardias.length)).toEqual([2, 2])
})
