import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { demonstrativosPagos } from '@/esocial/mes/demonstrativos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { calcularMes } from '../../calculo/calcularMes'
import { calcularMesEmLinhas } from '../../calculo/servidor/calcularMesEmLinhas'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { type CorpoDoDecimo, DECIMO_COM_LINHAS } from '../../decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '../../diferencas/folhaComplementar'
import { diferencasDaLinha } from '../../diferencas/mudancasDepoisDoPagamento'
import type { FolhaComplementar } from '../../diferencas/tipos'
import { FOLHA_COM_LINHAS, type LinhaDaFolhaFechada, VERSAO_COM_LINHAS } from '../../folhaFechada'
import { checkupDoMes } from '../../previa/checkupDoMes'
import { partesDaLinha } from '../partesDoPagamento'
import {
  assinaturaDaLinha,
  assinaturaDasLinhas,
  linhaAFechar,
  linhaDaPessoaReaberta,
  planoDoFechamento,
} from '../planoDoFechamento'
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
  banco.buscar<{ funcionarioId: string; ultimaMudancaEm?: string }>(`${RAIZ}/${colecao}`, {
    filtros: [['competencia', '==', competencia]],
  })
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
  const ressalvas = (await checkupDoMes(contexto, mes)).ressalvas.map(({ chave }) => chave)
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
  const { id } = await fecharFolha({ ...(await visto('2026-06')), pagamentoEm: '30/6/2026' })
  const paga = await lerFolha(id)
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  for (const nome of ['Ana', 'Bia']) await lancar(`junho-${nome}`, '2026-06', nome)
  await gravar('funcionarios/Ana', { salarioCentavos: 4000_00 })
  await fecharFolha({ ...(await visto('2026-06', ['Ana'])), pagamentoEm: '8/7/2026' })
  await gravar('funcionarios/Ana', { salarioCentavos: 3000_00 })

  const nova = await lerFolha(id)
  expect(salarios(nova)).toEqual([3000_00, 3000_00])
  expect(nova.linhas.map(({ r }) => r.lancamentos.length)).toEqual([1, 0])
  const pagosEm = (mes: string) =>
    [...demonstrativosPagos({ folhas: [nova], pessoas: new Map() }, mes)].map(([nome, [recibo]]) => [
      nome,
      recibo!.liquidoCentavos,
    ])
  const [daAna, daBia] = paga.linhas.map(({ r }) => r.liquido)
  expect(pagosEm('2026-06')).toEqual([
    ['Ana', daAna],
    ['Bia', daBia],
  ])
  expect(pagosEm('2026-07')).toEqual([['Ana', nova.linhas[0]!.r.liquido - daAna!]])
  const [versao] = await doMes('folhas_fechadas_versoes', '2026-06')
  expect((await lerComLinhas(banco, AMBIENTE_DE_TESTE, VERSAO_COM_LINHAS, versao!.id))?.linhas).toEqual(paga.linhas)
  await servidor.gatilhos.esperar()
  expect((await doMes('recados_do_mes_fechado', '2026-06')).map(r => r.funcionarioId)).toContain('Bia')
})

test('o aumento já pago como diferença não se paga outra vez ao fechar de novo para todo mundo', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2026-02'))
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  const diferenca = { natureza: 'diferencaSalarial', valorCentavos: 500_00 }
  await lancar('fevereiro-Bia', '2026-10', 'Bia', { ...diferenca, referencia: '2026-02' })
  const corpo = { competencia: '2026-02', empresaId: 'e1', numero: 1, pagamentoEm: '2026-03-20', canceladaEm: null }
  const linhas = [{ funcionarioId: 'Ana', verbas: [diferenca], inssCentavos: 0, irrfCentavos: 0 }]
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, COMPLEMENTAR_COM_LINHAS, `${id}__c1`, {
      ...corpo,
      linhas,
    } as unknown as FolhaComplementar),
  )
  await gravar('funcionarios/Ana', { salarioCentavos: 3500_00 })
  await expect(fecharFolha(await visto('2026-02'))).rejects.toThrow('Ana, Bia: a diferença salarial deste mês já foi')
  await fecharFolha(await visto('2026-02', ['Ana']))
  expect(salarios(await lerFolha(id))).toEqual([3000_00, 3000_00])
  await gravar('funcionarios/Ana', { salarioCentavos: 3000_00 })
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

test('a diferença de quem se fecha de novo sozinho é do dia em que a recebe, e o resto continua onde estava', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha({ ...(await visto('2024-03')), pagamentoEm: '5/4/2024' })
  const [daAna, daBia] = (await lerFolha(id)).linhas.map(({ r }) => r.liquido)
  const fecharBia = async (diaDaDiferenca?: string) => {
    const assinatura = (await visto('2024-03')).assinatura.Bia!
    return mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Bia', assinatura, diaDaDiferenca })
  }
  const partes = async () => {
    const folha = await lerFolha(id)
    return folha.linhas.map(({ r }) => partesDaLinha(r, folha).map(({ em, centavos }) => [em, centavos]))
  }
  const reabrirBia = () => mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Bia', motivo: MOTIVO })

  await reabrirBia()
  await fecharBia()
  expect(await partes()).toEqual([[['2024-04-05', daAna]], [['2024-04-05', daBia]]])

  await reabrirBia()
  await lancar('marco-1', '2024-03', 'Bia', { natureza: 'reembolso' })
  const diferenca = { centavos: 100_00, pagoEm: '2024-04-05' }
  await expect(fecharBia()).rejects.toMatchObject({ details: { diferenca } })
  await expect(fecharBia('2024-04-04')).rejects.toThrow('entre 05/04/2024, quando se pagou a folha, e 31/12/2026')
  expect(await fecharBia('2026-11-20')).toMatchObject({ pagamentoEm: '2024-04-05', pagaAte: '2026-11-20' })

  // Corrigido o dia de todos, e reaberta outra vez, cada parte fica no dia em que se pagou.
  await mudarFechamento({ id, acao: 'pagamento', dia: '6/4/2024' })
  await reabrirBia()
  await lancar('marco-2', '2024-03', 'Bia', { natureza: 'reembolso' })
  await fecharBia('2026-12-10')
  const pagas = [
    [['2024-04-06', daAna]],
    [
      ['2024-04-06', daBia],
      ['2026-11-20', 100_00],
      ['2026-12-10', 100_00],
    ],
  ]
  expect(await partes()).toEqual(pagas)

  // O que ainda não se pagou quando o mês inteiro se reabre só vai com o dia novo se a conta dela se refaz.
  const fecharOMes = async (escolhidos: string[]) => {
    await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
    await fecharFolha({ ...(await visto('2024-03', escolhidos)), pagamentoEm: '30/4/2024' })
    return partes()
  }
  expect(await fecharOMes([])).toEqual(pagas)
  pagas[1]![2] = ['2024-04-30', 100_00]
  expect(await fecharOMes(['Bia'])).toEqual(pagas)
})

test('quem se fechou de novo por menos, e depois pelo que já tinha recebido, não tem mais que receber', async () => {
  await entrarNoTeste(servidor, 'RH')
  await lancar('maio-2024', '2024-05', 'Bia', { natureza: 'reembolso' })
  const { id } = await fecharFolha({ ...(await visto('2024-05')), pagamentoEm: '5/6/2024' })
  const paga = await lerFolha(id)
  const fecharBiaCom = async (lancamento: object) => {
    await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Bia', motivo: MOTIVO })
    await lancar('maio-2024', '2024-05', 'Bia', { natureza: 'reembolso', ...lancamento })
    const assinatura = (await visto('2024-05')).assinatura.Bia!
    await mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Bia', assinatura })
    const folha = await lerFolha(id)
    return partesDaLinha(folha.linhas[1]!.r, folha)
  }
  const { liquido } = paga.linhas[1]!.r
  expect(await fecharBiaCom({ situacao: 'cancelado' })).toEqual([{ em: '2024-06-05', centavos: liquido - 100_00 }])
  await mudarFechamento({ id, acao: 'pagamento', dia: '4/6/2024' })
  expect(await fecharBiaCom({ situacao: 'ativo' })).toEqual([{ em: '2024-06-04', centavos: liquido }])
})

test('fechado de novo por menos, todo o mês, e corrigido o dia, ninguém fica com o que estava errado', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha({ ...(await visto('2024-04')), pagamentoEm: '6/5/2024' })
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await lancar('abril-2024', '2024-04', 'Bia', { natureza: 'descontoAvulso' })
  await fecharFolha({ ...(await visto('2024-04')), pagamentoEm: '6/5/2024' })
  await mudarFechamento({ id, acao: 'pagamento', dia: '3/5/2024' })
  const folha = await lerFolha(id)
  const dias = folha.linhas.flatMap(({ r }) => partesDaLinha(r, folha).map(({ em }) => em))
  expect([folha.pagaDesde, ...dias]).toEqual(['2024-05-03', '2024-05-03', '2024-05-03'])
})

test('quem saiu no mês depois de pago se reabre e fecha de novo, com os dias até a saída', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2025-05'))
  await gravar('funcionarios/Bia', { desligamentoEm: '2025-05-12' })
  await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Bia', motivo: MOTIVO })
  const lerMaio = () =>
    lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia: '2025-05', empresaId: 'e1', hoje: hoje() })
  const contexto = await lerMaio()
  const paga = contexto.fechadasDoMes[0]!.linhas[1]!
  const [bia] = (await calcularMes(contexto)).saidas
  const assinatura = assinaturaDaLinha(linhaDaPessoaReaberta(contexto, bia!, paga))
  await mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Bia', assinatura })
  expect(salarios(await lerFolha(id))).toEqual([3000_00, 1200_00])
  const corrigida = await lerMaio()
  const [folha] = corrigida.fechadasDoMes
  const conferir = (linha: LinhaDaFolhaFechada) => diferencasDaLinha(corrigida, folha!, linha).saiuDaConta
  expect([paga, folha!.linhas[1]!].map(conferir)).toEqual([true, false])
  await gravar('funcionarios/Bia', { desligamentoEm: null })
})

test.each([
  ['sem termo, com o mês já pago', null, undefined, 2],
  ['com o termo que contou com a folha', { variaveisDoMes: null }, undefined, 2],
  ['com o termo que pagou os dias', { variaveisDoMes: {} }, undefined, 1],
  ['com esse termo, e só as pessoas marcadas', { variaveisDoMes: {} }, [], 1],
] as const)('quem saiu depois de pago, %s, ao fechar de novo: %#', async (_, calculo, escolhidos, pessoas) => {
  await entrarNoTeste(servidor, 'RH')
  const mes = '2025-06'
  const id = `${mes}__e1`
  if (await banco.ler(`${RAIZ}/folhas_fechadas/${id}`)) await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await fecharFolha(await visto(mes))
  expect((await lerFolha(id)).linhas).toHaveLength(2)
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await gravar('funcionarios/Bia', { desligamentoEm: '2025-06-12' })
  const termo = { funcionarioId: 'Bia', dtDeslig: '2025-06-12', termo: { verbas: [] } }
  if (calculo) await gravar('rescisoes/bia', { ...termo, situacao: 'confirmada', origem: { calculo } })
  expect(await fecharFolha(await visto(mes, escolhidos && [...escolhidos]))).toMatchObject({ pessoas })
  await gravar('funcionarios/Bia', { desligamentoEm: null })
  await banco.apagar(`${RAIZ}/rescisoes/bia`)
})

test.each([
  ['', '2025-03', '2025-04', 'e1'],
  [', ainda que o tenha pago outra empresa', '2024-08', '2024-09', 'e2'],
])(
  'corrigido um mês, vai ao painel quem teve descontado no seguinte, já pago, o que sobrava dele%s',
  async (_, mes, seguinte, empresaId) => {
    await entrarNoTeste(servidor, 'RH')
    await lancar(`sobra-${mes}`, mes, 'Ana', { natureza: 'descontoAvulso', valorCentavos: 3500_00 })
    const { id } = await fecharFolha(await visto(mes))
    if (empresaId !== 'e1') {
      await gravar(`empresas/${empresaId}`, { nome: 'Beta', cnpj: '12ABC34501DE35' })
      const passagem = { transferenciaId: 't', empresaId: 'e1', ate: mes, ultimoDia: `${mes}-31` }
      await gravar('funcionarios/Ana', { empresaId, empresasAnteriores: [passagem] })
    }
    const paga = await fecharFolha(await visto(seguinte, undefined, empresaId))
    expect((await lerFolha(paga.id)).linhas[0]?.r.descontoDoMesAnterior).toBeGreaterThan(0)
    await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
    await gravar(`lancamentos_previa/sobra-${mes}`, { situacao: 'cancelado' })
    await fecharFolha(await visto(mes))
    await servidor.gatilhos.esperar()
    expect((await doMes('recados_do_mes_fechado', seguinte)).map(r => r.funcionarioId)).toEqual(['Ana'])
    await gravar('funcionarios/Ana', { empresaId: 'e1', empresasAnteriores: [] })
  },
)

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

  // Nem reaberta só ela.
  await entrarNoTeste(servidor, 'RH')
  await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Ana', motivo: MOTIVO })
  await gravar('escalas_zeradas/ana', { fim: '2026-01-20', fimBusca: '2026-01-20' })
  const assinatura = (await visto('2026-01')).assinatura.Ana!
  const fechar = () => mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Ana', assinatura })
  await expect(fechar()).rejects.toThrow('Ana: o afastamento mudou depois do pagamento')
  await entrarNoTeste(servidor, 'Admin')
  await fechar()
  expect(salarios(await lerFolha(id))[0]).toBeGreaterThan(2000_00)
})

async function soCuidaDe(...empresasPermitidas: string[]) {
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
  await entrarNoTeste(servidor, 'RH')
}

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

  // Quem só cuida da segunda continua a ver a Bia nela, e fecha sem ela.
  await soCuidaDe('e2')
  const { details } = await fecharFolha({ ...daSegunda, assinatura: comABia }).catch(erro => erro)
  const jaPaga = details.ressalvas.at(-1)
  expect(jaPaga.texto).toMatch(/outra empresa.*: Bia\.$/)
  const ressalvas = details.ressalvas.map(({ chave }: { chave: string }) => chave)
  expect(await fecharFolha({ ...daSegunda, assinatura: comABia, ressalvas })).toMatchObject({ pessoas: 1 })
  expect((await lerFolha('2026-08__e2')).ressalvas).toContainEqual(jaPaga)
  await soCuidaDe()

  await mudarFechamento({ id: '2026-08__e1', acao: 'reabrir', motivo: MOTIVO })
  await mudarFechamento({ id: '2026-08__e2', acao: 'reabrir', motivo: MOTIVO })
  const deNovo = await visto('2026-08', undefined, 'e2')
  const porAceitar = (await fecharFolha(deNovo).catch(erro => erro)).details.ressalvas
  expect(porAceitar.at(-1).texto).toMatch(/^Já teve este mês pago por outra empresa, que o reabriu depois: Bia\./)
  const aceitas = porAceitar.map(({ chave }: { chave: string }) => chave)
  expect(await fecharFolha({ ...deNovo, ressalvas: aceitas })).toMatchObject({ pessoas: 2 })
  expect(await fecharFolha(await visto('2026-08', ['Ana']))).toMatchObject({ pessoas: 1 })
  await gravar('funcionarios/Bia', { empresaId: 'e1' })

  // Trocada a empresa na própria ficha, também não se vê o que a outra lhe deixou por descontar.
  const seguinte = await visto('2026-09')
  await soCuidaDe('e1')
  const comOutraConta = { ...seguinte, assinatura: { ...seguinte.assinatura, Bia: 'sem o que ficou por descontar' } }
  const recusado = await fecharFolha(comOutraConta).catch(erro => erro)
  expect(recusado.details.ressalvas?.at(-1).texto).toMatch(/não mostra: Bia, /)
  await soCuidaDe()
})

test('fechado de novo para todo mundo, o mês fica com quem já o recebeu e mudou de empresa, ainda que se pague noutro dia', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha({ ...(await visto('2026-10')), pagamentoEm: '5/11/2026' })
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await fecharFolha({ ...(await visto('2026-10')), pagamentoEm: '30/11/2026' })
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await gravar('empresas/e2', { nome: 'Beta', cnpj: '12ABC34501DE35' })
  await gravar('funcionarios/Bia', { empresaId: 'e2' })
  expect(await fecharFolha(await visto('2026-10'))).toMatchObject({ pessoas: 2 })
  expect((await visto('2026-10', undefined, 'e2')).assinatura).not.toHaveProperty('Bia')
  await gravar('funcionarios/Bia', { empresaId: 'e1' })
})

test('quem só cuida de outra empresa não fecha nem reabre esta', async () => {
  await soCuidaDe('e2')
  const negado = { code: 'permission-denied' }
  await expect(fecharFolha(await visto('2026-09'))).rejects.toMatchObject(negado)
  await expect(mudarFechamento({ id: '2026-03__e1', acao: 'reabrir', motivo: MOTIVO })).rejects.toMatchObject(negado)
  await soCuidaDe()
})

test('cancelada a contratação de quem já foi pago, o mês fechado de novo fica com a linha dela', async () => {
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2024-07'))
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await gravar('funcionarios/Bia', { contratacaoCancelada: true })
  expect(await fecharFolha(await visto('2024-07'))).toMatchObject({ pessoas: 2 })
  await gravar('funcionarios/Bia', { contratacaoCancelada: false })
})

test('quem só cuida de uma empresa fecha o mês de quem se transferiu dela, aceitando quanto recebe', async () => {
  const passagem = { transferenciaId: 't', empresaId: 'e1', ate: '2024-06' }
  await gravar('funcionarios/Bia', { empresaId: 'e2', empresasAnteriores: [passagem] })
  const pedido = await visto('2024-06')
  const { Bia: _, ...assinatura } = pedido.assinatura
  const fecharComo = async (empresasPermitidas: string[], ressalvas = pedido.ressalvas) => {
    await soCuidaDe(...empresasPermitidas)
    return fecharFolha({ ...pedido, assinatura, ressalvas })
  }
  await expect(fecharComo([])).rejects.toThrow('A conta de Bia mudou')
  const { details } = await fecharComo(['e1']).catch(erro => erro)
  expect(details.ressalvas.at(-1).texto).toMatch(/não mostra: Bia, R\$\s2\.\d+,\d\d líquidos/)
  const aceitas = details.ressalvas.map(({ chave }: { chave: string }) => chave)
  const { id } = await fecharComo(['e1'], aceitas)
  expect((await lerFolha(id)).linhas).toHaveLength(2)

  // Quem não se marcou fica com o que recebeu, e não há conta nova que aceitar.
  await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
  await gravar('funcionarios/Bia', { salarioCentavos: 5000_00 })
  const deNovo = await visto('2024-06', ['Ana'])
  await fecharFolha({ ...deNovo, assinatura: { Ana: deNovo.assinatura.Ana! } })
  expect(salarios(await lerFolha(id))).toEqual([3000_00, 3000_00])
  await gravar('funcionarios/Bia', { salarioCentavos: 3000_00 })

  // Reaberta só ela, quem fechou o mês também a fecha de novo, pela conta que o servidor lhe diz.
  await mudarFechamento({ id, acao: 'reabrirPessoa', funcionarioId: 'Bia', motivo: MOTIVO })
  const daPessoa = (ressalvas: string[]) =>
    mudarFechamento({ id, acao: 'fecharPessoa', funcionarioId: 'Bia', assinatura: '', ressalvas })
  await expect(daPessoa(['mudou-de-empresa:1:1'])).rejects.toMatchObject({
    details: { ressalvas: [details.ressalvas.at(-1)] },
  })
  const { ressalvas: guardadas } = await lerFolha(id)
  expect(await daPessoa(aceitas)).toMatchObject({
    pessoasReabertas: [],
    ressalvas: [...guardadas, details.ressalvas.at(-1)],
  })
  await soCuidaDe()
  await gravar('funcionarios/Bia', { empresaId: 'e1', empresasAnteriores: [] })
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

test('o aumento registrado entre o 13º e a folha de dezembro paga-se como diferença, uma vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { empresaId: 'e3', status: 'Ativo', admissao: '2024-01-10', salarioCentavos: 3300_00 }
  const aumento = { aPartirDe: '2025-12-22', dtEf: '2025-11-01', motivo: 'dissidio', em: '2025-12-22T12:00:00.000Z' }
  const salarios = { antes: { salarioCentavos: 3000_00 }, muda: { salarioCentavos: 3300_00 } }
  await gravar('empresas/e3', { nome: 'Gama' })
  await gravar('funcionarios/Caio', { nome: 'Caio', ...contrato, vigenciasContratuais: [{ ...aumento, ...salarios }] })
  const fechado = { situacao: 'fechada', fechadaEm: '2025-12-18T12:00:00.000Z' }
  const decimo = { ano: 2025, parcela: 'anual', empresaId: 'e3', ...fechado }
  const gravarDecimo = async (brutoCentavos: number, mudanca: object = {}) => {
    const corpo = { ...decimo, linhas: [{ funcionarioId: 'Caio', brutoCentavos }], ...mudanca } as CorpoDoDecimo
    await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, '2025_anual_e3', corpo))
    await servidor.gatilhos.esperar()
  }
  await gravarDecimo(3000_00)
  const { id } = await fecharFolha(await visto('2025-12', undefined, 'e3'))
  await servidor.gatilhos.esperar()
  const aRever = async () =>
    (await doMes('recados_do_mes_fechado', '2025-12')).flatMap(({ funcionarioId, ultimaMudancaEm }) =>
      ultimaMudancaEm ? funcionarioId : [],
    )
  expect(await aRever()).toEqual(['Caio'])

  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
    competencia: '2025-12',
    empresaId: 'e3',
    hoje: hoje(),
  })
  const fechada = contexto.fechadasDoMes.find(folha => folha.id === id)!
  const [proposta, ...outras] = diferencasDaLinha(contexto, fechada, fechada.linhas[0]!).propostas
  expect([proposta?.natureza, proposta?.valorCentavos, outras]).toEqual(['decimoAnterior', 300_00, []])
  const lancada = { ...proposta!, funcionarioId: 'Caio', em: 'x', vale: true }
  expect(diferencasDaLinha(contexto, fechada, fechada.linhas[0]!, [lancada]).propostas).toEqual([])

  await gravarDecimo(3000_00, { situacao: 'reaberta' })
  await gravarDecimo(3300_00, { fechadaEm: '2026-01-08T12:00:00.000Z' })
  expect(await aRever()).toEqual([])
})

test('o aumento registrado entre as férias pagas e a folha do mês lembra-se pelos dias vendidos', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('empresas/e4', { nome: 'Delta' })
  const aumento = { aPartirDe: '2025-05-20', dtEf: '2025-05-01', motivo: 'dissidio', em: '2025-05-20T12:00:00.000Z' }
  const salarios = { antes: { salarioCentavos: 3000_00 }, muda: { salarioCentavos: 3300_00 } }
  const contrato = { empresaId: 'e4', status: 'Ativo', admissao: '2024-01-10', salarioCentavos: 3300_00 }
  await gravar('funcionarios/Dora', { nome: 'Dora', ...contrato, vigenciasContratuais: [{ ...aumento, ...salarios }] })
  await gravar('ferias/da-dora', {
    ...{ funcionarioId: 'Dora', inicio: '2025-05-05', fim: '2025-05-24', diasGozados: 20, diasAbono: 10 },
    ...{ status: 'Paga', pagoEm: '2025-05-02' },
    valores: {
      ...{ remuneracaoBaseCentavos: 3000_00, calculadoEm: '2025-05-02', porCompetencia: [], dobraCentavos: 0 },
      ...{ feriasCentavos: 2000_00, tercoCentavos: 1000_00, abonoCentavos: 1000_00, adiantamento13Centavos: 0 },
      ...{ brutoCentavos: 4000_00, inssCentavos: 0, irrfCentavos: 0, liquidoCentavos: 4000_00 },
    },
  })
  await fecharFolha(await visto('2025-05', undefined, 'e4'))
  await servidor.gatilhos.esperar()
  expect((await doMes('recados_do_mes_fechado', '2025-05')).map(r => r.funcionarioId)).toContain('Dora')
})

test('desfeito o desligamento que a folha somou, o imposto retido por ele se devolve, uma vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { empresaId: 'e4', status: 'Ativo', admissao: '2024-01-10', salarioCentavos: 4900_00 }
  await gravar('empresas/e4', { nome: 'Delta' })
  await gravar('funcionarios/Davi', { nome: 'Davi', ...contrato })
  const saldo = { id: 'saldo', tipo: 'provento', natureza: 'salarial', centavos: 1633_00 }
  const termo = { verbas: [saldo, { id: 'inss', tipo: 'desconto', natureza: 'liquido', centavos: 122_66 }] }
  const datas = { dtDeslig: '2026-10-01', origem: { calculo: { pagamentoEm: '2026-10-09' } } }
  await gravar('rescisoes/r', { funcionarioId: 'Davi', situacao: 'confirmada', termo, ...datas })
  const { id } = await fecharFolha(await visto('2026-09', undefined, 'e4'))
  const retido = async () => {
    const pedido = { competencia: '2026-09', empresaId: 'e4', hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, pedido)
    const fechada = contexto.fechadasDoMes.find(folha => folha.id === id)!
    return { contexto, fechada, linha: fechada.linhas[0]! }
  }
  const antes = await retido()
  expect(antes.linha.r.irrf).toBeGreaterThan(0)
  expect(diferencasDaLinha(antes.contexto, antes.fechada, antes.linha).propostas).toEqual([])

  await banco.atualizar(`${RAIZ}/rescisoes/r`, { situacao: 'desfeita' })
  await servidor.gatilhos.esperar()
  expect((await doMes('recados_do_mes_fechado', '2026-09')).map(r => r.funcionarioId)).toEqual(['Davi'])
  const { contexto, fechada, linha } = await retido()
  const [proposta, ...outras] = diferencasDaLinha(contexto, fechada, linha).propostas
  // Sozinha, uma folha de R$ 4.900,00 é isenta.
  expect([proposta?.natureza, proposta?.valorCentavos, outras]).toEqual(['estornoIrrfAnterior', linha.r.irrf, []])
  const lancada = { ...proposta!, funcionarioId: 'Davi', em: 'x', vale: true }
  expect(diferencasDaLinha(contexto, fechada, linha, [lancada]).propostas).toEqual([])

  // Devolvido, o mês que se refizesse com menos imposto devolvia-o outra vez.
  const daPessoa = { funcionarioId: 'Davi', referencia: '2026-09', competencia: '2026-10', origem: 'diferenca' }
  await gravar('lancamentos_previa/devolvido', { ...proposta, ...daPessoa, situacao: 'ativo', criadoEm: 'x' })
  const reabrir = { id, funcionarioId: 'Davi', motivo: MOTIVO }
  await expect(mudarFechamento({ ...reabrir, acao: 'reabrirPessoa' })).rejects.toThrow(
    'Cancele antes o lançamento na folha de 10/2026',
  )
  await mudarFechamento({ ...reabrir, acao: 'reabrir' })
  await expect(fecharFolha(await visto('2026-09', undefined, 'e4'))).rejects.toThrow('Davi: o imposto retido a mais')
  // Só ela, refaz-se com o salário que se pagou: um aumento posterior não esconde que passa a reter menos.
  await gravar('funcionarios/Davi', { salarioCentavos: 9000_00 })
  await expect(fecharFolha(await visto('2026-09', ['Davi'], 'e4'))).rejects.toThrow('Davi: o imposto retido a mais')
  await gravar('funcionarios/Davi', { salarioCentavos: 4900_00 })
  await gravar(`folhas_fechadas/${id}`, { reabertaEm: null })
  await gravar('lancamentos_previa/devolvido', { situacao: 'cancelado' })

  // Refeito no mesmo dia por um valor que não chega a pagar imposto, continua a haver o que devolver.
  const menor = { verbas: [{ ...saldo, centavos: 50_00 }] }
  await gravar('rescisoes/outra', { funcionarioId: 'Davi', situacao: 'confirmada', termo: menor, ...datas })
  const refeito = await retido()
  expect(diferencasDaLinha(refeito.contexto, refeito.fechada, refeito.linha).propostas).toMatchObject([
    { natureza: 'estornoIrrfAnterior', valorCentavos: linha.r.irrf },
  ])

  // A de outubro, paga no mesmo mês que a de setembro, já retém a menos: devolver também seria pagar duas vezes.
  const dia = (aPartirDe: string, forma: string) => ({ aPartirDe, salario: { forma, n: 5 } })
  const diasDePagamento = { e4: [dia('2026-01', 'diaUtil'), dia('2026-10', 'ultimoDiaUtil')] }
  await gravar('config/dp', { diasDePagamento })
  const juntas = await retido()
  expect(diferencasDaLinha(juntas.contexto, juntas.fechada, juntas.linha).propostas).toEqual([])
})

test('a empresa que se desativou ainda fecha a sua última folha, e só a sua', async () => {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { empresaId: 'e5', status: 'Ativo', admissao: '2024-01-10', salarioCentavos: 3000_00 }
  await gravar('empresas/e5', { nome: 'Épsilon', cnpj: '11444777000161' })
  await gravar('funcionarios/Eli', { nome: 'Eli', ...contrato })
  await banco.atualizar(`${RAIZ}/empresas/e5`, { ativo: false })
  await expect(fecharFolha(await visto('2026-10', undefined, null))).rejects.toThrow('QUAL empresa está fechando')
  const { id } = await fecharFolha(await visto('2026-10', undefined, 'e5'))
  expect((await lerFolha(id)).linhas.map(({ funcionarioId }) => funcionarioId)).toEqual(['Eli'])
})

test('a linha guarda os dias que descontou por falta', async () => {
  await gravar('empresas/e7', { nome: 'Delta', cnpj: '11444777000161' })
  const contrato = { empresaId: 'e7', admissao: '2024-01-10', salarioCentavos: 3000_00 }
  await gravar('funcionarios/Gil', { nome: 'Gil', status: 'Ativo', ...contrato })
  await gravar('escalas/gil', { funcionarioId: 'Gil', status: 'Ativo', tipoJornada: '5x2', pontoDesde: '2026-09-24' })
  await entrarNoTeste(servidor, 'RH')
  const { id } = await fecharFolha(await visto('2026-09', undefined, 'e7'))
  const dias = ['2026-09-24', '2026-09-25', '2026-09-28', '2026-09-29', '2026-09-30']
  expect((await lerFolha(id)).linhas).toMatchObject([{ faltas: 5, diasDeFalta: dias, r: { descontoFaltas: 500_00 } }])
})
