import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { Banco } from '@nuvem/servidor/banco'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { diaNoFuso, hoje, horaDoInstante } from '@/data/calendario/fuso'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { carimbarRegra } from '../../fazer/rondaRegra'
import { diasDoCliente } from '../../programar/rondaProgramacao'
import type { Ronda } from '../../tipos'
import { alertaDoPontoVazio } from '../alertaDaBase'
import { limitesDaJanela } from '../janelas'
import { type ResumoDaNoite, resumirNoite } from '../resumoDaNoite'

const mapas: URL[] = []
const servicoDeMapas = createServer((pedido, resposta) => {
  mapas.push(new URL(pedido.url ?? '', 'http://mapas'))
  resposta.setHeader('content-type', 'image/jpeg')
  resposta.end('ruas')
})
await new Promise<void>(pronto => servicoDeMapas.listen(0, '127.0.0.1', pronto))

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: {
    ...smtp.variaveis,
    ROTAS_CHAVE: 'chave',
    MAPA_FUNDO_ENDERECO: `http://127.0.0.1:${(servicoDeMapas.address() as AddressInfo).port}/`,
  },
})
const { banco, rotinas, uids } = servidor
const RAIZ = 'orgs/alfa'
const central = await abrirPagina(servidor, 'Operacional')
const guarda = await abrirPagina(servidor, 'Colaborador')
afterAll(async () => {
  await Promise.all([central.fechar(), guarda.fechar(), smtp.fechar()])
  servicoDeMapas.close()
})

const NOITE = '2024-03-04'
const aderencia = ({ nuvem }: PaginaDeTeste, de = NOITE) =>
  noServidor<typeof import('./aderenciaDasRondas.funcao')>('aderenciaDasRondas', { nuvem })({ de, ate: NOITE })
const mapaDe = ({ nuvem }: PaginaDeTeste, execucaoId: string) =>
  noServidor<typeof import('./mapaFundoRonda.funcao')>('mapaFundoRonda', { nuvem })({ execucaoId })

function rondaDe(id: string, resto: Partial<Ronda> = {}): Ronda {
  return {
    id,
    nome: id,
    tipo: 'permanencia',
    clienteId: 'c1',
    postoId: 'p1',
    funcionarioId: null,
    funcionarioNome: null,
    checkpoints: [{ id: 'a', nome: 'Praça', lat: -22, lng: -43, raioM: 30, ordem: 1 }],
    janelasBase: [{ id: 'j', inicio: '22:00', fim: '04:00', pontoIds: ['a'], metaPct: 80 }],
    ...resto,
  }
}

/** Cinco das seis horas no ponto. */
async function cobrir(ronda: Ronda, data = NOITE) {
  const { deMs } = limitesDaJanela(data, ronda.janelasBase![0]!)
  const aos = (minuto: number) => new Date(deMs + minuto * 60_000).toISOString()
  await banco.gravar(`${RAIZ}/rondas_execucoes/${ronda.id}-${data}`, {
    rondaId: ronda.id,
    rondaNome: ronda.nome,
    clienteId: ronda.clienteId,
    postoId: ronda.postoId,
    data,
    iniciadaEm: aos(0),
    finalizadaEm: aos(300),
    status: 'concluida',
    passagens: [],
    trilha: Array.from({ length: 60 }, (_, i) => ({ lat: -22, lng: -43, em: aos(i * 5) })),
    ultimaPosicao: { lat: -22, lng: -43, em: aos(295) },
    regra: carimbarRegra(ronda, aos(0)),
  })
}

const praca = rondaDe('praca', { resumoDiarioCliente: true })
for (const { id, ...ronda } of [praca, rondaDe('outra', { clienteId: 'c2', postoId: 'p2' })])
  await banco.gravar(`${RAIZ}/rondas/${id}`, ronda)
for (const ronda of [praca, rondaDe('apagada'), rondaDe('zerada')]) await cobrir(ronda)

test('a aderência conta cada ronda, também as apagadas, e só as que a pessoa alcança', async () => {
  const { linhas, totais } = await aderencia(central)
  expect(linhas.map(({ rondaId, noPonto, rondaExcluida }) => [rondaId, noPonto, rondaExcluida])).toEqual([
    ['apagada', 300, true],
    ['outra', 0, false],
    ['praca', 300, false],
    ['zerada', 300, true],
  ])
  expect(totais).toMatchObject({ cumpridas: 3, descumpridas: 1, noPonto: 900 })
  expect(await aderencia(central, '2025-01-01')).toMatchObject({ linhas: [], motivoSemRisco: 'período inválido' })

  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { 'permissoes.postosPermitidos': ['p2'] })
  expect((await aderencia(central)).linhas.map(({ rondaId }) => rondaId)).toEqual(['outra'])
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { 'permissoes.postosPermitidos': [] })
  await expect(aderencia(guarda)).rejects.toMatchObject({ code: 'permission-denied' })
})

test('quem ficou dias seguidos num posto de 24 horas, e já encerrou, conta em cada noite do período', async () => {
  const janela = { id: 'j', inicio: '07:00', fim: '07:00', pontoIds: ['a'], metaPct: 80 }
  const ronda = rondaDe('inteira', { janelasBase: [janela] })
  await cobrir(ronda, '2024-02-28')
  const caminho = `${RAIZ}/rondas_execucoes/inteira-2024-02-28`
  const dias = Array.from({ length: 5 * 288 }, (_, i) => new Date(Date.parse('2024-02-28T10:00:00Z') + i * 300_000))
  const trilha = dias.map(em => ({ lat: -22, lng: -43, em: em.toISOString() }))
  await banco.atualizar(caminho, { trilha, finalizadaEm: '2024-03-04T10:00:00Z' })
  const { id, ...dados } = ronda
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  const { linhas } = await aderencia(central, '2024-03-02')
  const noites = linhas.find(({ rondaId }) => rondaId === id)?.noitesDoPeriodo
  expect(noites?.map(({ noPonto }) => noPonto)).toEqual([1_440, 1_440, 0])
  await Promise.all([banco.apagar(caminho), banco.apagar(`${RAIZ}/rondas/${id}`)])
})

test('às 6h10 o placar de cada cliente fica guardado, e quem o pede recebe o dele uma vez', async () => {
  await banco.gravar(`${RAIZ}/clientes/c1`, { nome: 'Praça Um', email: 'sindico@c1.example' })
  // Desativada de manhã, ainda responde pela noite que acabou.
  const pausas = [{ de: '2024-03-05T09:00:00Z', ate: null }]
  await banco.atualizar(`${RAIZ}/rondas/outra`, { status: 'Inativo', pausas })
  const marcada = new Date('2024-03-05T09:10:00Z')
  for (let vez = 0; vez < 2; vez++) await rotinas.rodar('resumoDasNoites', 'alfa', marcada)
  const placar = async (cliente: string, posto: string) =>
    (await banco.ler<ResumoDaNoite>(`${RAIZ}/rondas_resumos/${cliente}_${NOITE}_${posto}`))?.placar
  expect(await placar('c1', 'p1')).toEqual([
    { rondaId: 'praca', janela: 'praca, 22:00–04:00', pct: 83, noPonto: 300, minutos: 360, metaCumprida: true },
  ])
  expect(await placar('c2', 'p2')).toMatchObject([{ noPonto: 0, metaCumprida: false }])
  expect(smtp.cartas).toHaveLength(1)
  expect(JSON.stringify(smtp.cartas)).toContain('sindico@c1.example')

  // O telefone que passou a noite sem sinal entrega depois de ela se contar.
  await cobrir(rondaDe('outra', { clienteId: 'c2', postoId: 'p2' }))
  await servidor.gatilhos.esperar()
  await rotinas.rodar('resumoDasNoites', 'alfa', new Date('2024-03-05T10:10:00Z'))
  expect(await placar('c2', 'p2')).toMatchObject([{ noPonto: 300, metaCumprida: true }])
  expect(smtp.cartas).toHaveLength(1)
})

test('quem só vê um posto não recebe a noite dos outros, nem no mesmo cliente', () => {
  const noites = ['p1', 'p2', 'p1', ''].map((postoId, i) => ({
    id: '',
    postoId,
    acabou: true,
    veredito: '',
    semNoticia: false,
    frases: [],
    janela: { rondaId: 'r', janela: String(i), pct: 0, noPonto: 0, minutos: 60 },
  }))
  const resumos = resumirNoite('c1', NOITE, noites)
  expect(new Set(resumos.map(({ id }) => id)).size).toBe(3)
  const doP2 = { permissoes: { postosPermitidos: ['p2'] } } as never
  const aoAlcance = resumos.filter(({ id, ...dados }) => estaAoAlcance('rondas_resumos', doP2, { id, dados }))
  expect(aoAlcance.flatMap(({ placar }) => placar.map(({ janela }) => janela))).toEqual(['1', '3'])
})

test('o posto que ainda não acabou conta-se outra vez, e o cliente só o recebe no fim', async () => {
  const contar = async (hora: string) => {
    await rotinas.rodar('resumoDasNoites', 'alfa', new Date(`2999-03-05T${hora}:10:00-03:00`))
    const resumo = await banco.ler<ResumoDaNoite>(`${RAIZ}/rondas_resumos/c1_2999-03-04_p1`)
    return [resumo?.placar[0]?.janela, resumo?.porAcabar, smtp.cartas.length]
  }
  expect(await contar('06')).toEqual(['praca, 22:00–04:00', true, 1])
  await banco.atualizar(`${RAIZ}/rondas/praca`, { nome: 'Praça' })
  expect(await contar('07')).toEqual(['Praça, 22:00–04:00', true, 1])
  expect(await contar('23')).toEqual(['Praça, 22:00–04:00', true, 2])
})

test('o cliente que leu que ninguém apareceu recebe uma correção, e uma só, do que o telefone entregou depois', async () => {
  const portao = rondaDe('portao', { clienteId: 'c3', postoId: 'p3', resumoDiarioCliente: true })
  const { id, ...dados } = portao
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  await banco.gravar(`${RAIZ}/clientes/c3`, { nome: 'Portão', email: 'sindico@c3.example' })
  const contarAs = async (hora: string) => {
    const antes = smtp.cartas.length
    await servidor.gatilhos.esperar()
    await rotinas.rodar('resumoDasNoites', 'alfa', new Date(`2024-03-05T${hora}:10:00-03:00`))
    return smtp.cartas.slice(antes).map(({ texto }) => texto.replace(/\s+/g, ' '))
  }
  const [resumo] = await contarAs('06')
  expect(resumo).toContain('NÃO CUMPRIU')
  expect(resumo).toContain('mandamos hoje uma correção')

  // O telefone entrega cinco das seis horas; da última, outro ainda pode dar notícia até ao meio-dia.
  await cobrir(portao)
  expect(await contarAs('08')).toEqual([])
  expect(await contarAs('09')).toEqual([])
  const correcoes = await contarAs('12')
  expect(correcoes).toHaveLength(1)
  expect(correcoes[0]).toContain('portao — Das 22:00 às 04:00: CUMPRIU')
  await banco.atualizar(`${RAIZ}/rondas_execucoes/portao-${NOITE}`, { trilha: [] })
  expect(await contarAs('13')).toEqual([])
})

test('a correção só chega a quem leu o resumo e ainda o recebe, também se o correio não confirmou o resumo', async () => {
  const dia = '2024-03-11'
  const email = (quem: string) => `${quem}@predio.example`
  const clientes = ['fica', 'troca', 'sai', 'desliga']
  const rondas = clientes.map(clienteId => rondaDe(`r-${clienteId}`, { clienteId, resumoDiarioCliente: true }))
  // O outro posto do mesmo cliente: o que se disse dele não mudou.
  rondas.push(rondaDe('r-fundos', { clienteId: 'fica', postoId: 'p9', resumoDiarioCliente: true }))
  for (const { id, ...dados } of rondas) await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  for (const id of clientes) await banco.gravar(`${RAIZ}/clientes/${id}`, { nome: id, email: email(id) })
  const contar = async (hora: string) => {
    const antes = smtp.cartas.length
    await servidor.gatilhos.esperar()
    await rotinas.rodar('resumoDasNoites', 'alfa', new Date(`2024-03-12T${hora}:10:00-03:00`))
    return smtp.cartas.slice(antes).filter(({ para }) => para.some(quem => quem.endsWith('@predio.example')))
  }
  smtp.modo = 'cai'
  expect((await contar('06')).flatMap(({ para }) => para).sort()).toEqual(clientes.map(email).sort())
  smtp.modo = 'aceita'

  await banco.atualizar(`${RAIZ}/clientes/fica`, { email: `${email('fica')}, ${email('chegou')}` })
  await banco.atualizar(`${RAIZ}/clientes/troca`, { email: email('outro') })
  await banco.atualizar(`${RAIZ}/clientes/sai`, { status: 'Inativo' })
  await banco.atualizar(`${RAIZ}/rondas/r-desliga`, { resumoDiarioCliente: false })
  for (const ronda of rondas.slice(0, 4)) await cobrir(ronda, dia)
  const correcoes = [...(await contar('12')), ...(await contar('13')), ...(await contar('23'))]
  expect(correcoes.map(({ para }) => para)).toEqual([[email('fica')]])
  expect(correcoes[0]?.texto).toContain('r-fica')
  expect(correcoes[0]?.texto).not.toContain('r-fundos')
})

test('a ronda que de manhã passou a outro cliente conta a noite a quem a teve, logo que o correio volta, e uma vez só', async () => {
  const dia = '2024-03-18'
  for (const id of ['antigo', 'novo']) await banco.gravar(`${RAIZ}/clientes/${id}`, { email: `${id}@muda.example` })
  const { id, ...dados } = rondaDe('muda', { clienteId: 'antigo', resumoDiarioCliente: true })
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { clienteId: 'novo', postoId: 'p8' })
  const contar = async (hora: string) => {
    const antes = smtp.cartas.length
    await rotinas.rodar('resumoDasNoites', 'alfa', new Date(`2024-03-19T${hora}:10:00-03:00`))
    return smtp.cartas.slice(antes).flatMap(({ para }) => para.filter(email => email.endsWith('@muda.example')))
  }
  smtp.modo = 'recusa'
  expect(await contar('06')).toEqual([])
  smtp.modo = 'aceita'
  expect([await contar('07'), await contar('08')]).toEqual([['antigo@muda.example'], []])
  expect((await banco.ler<ResumoDaNoite>(`${RAIZ}/rondas_resumos/antigo_${dia}_p1`))?.placar).toHaveLength(1)
  // O posto inteiro passa a um terceiro: o de antes não continua a receber as noites dele.
  await banco.gravar(`${RAIZ}/postos/p8`, { nome: 'Torre', clienteId: 'novo' })
  await banco.atualizar(`${RAIZ}/postos/p8`, { clienteId: 'terceiro' })
  await servidor.gatilhos.esperar()
  expect(await banco.ler<Ronda>(`${RAIZ}/rondas/${id}`)).toMatchObject({ clienteId: 'terceiro' })
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('da ronda que passou a outro cliente, quem só cuida do de antes ainda a tem como era nas noites dele', async () => {
  const { id, ...dados } = rondaDe('passou', { clienteId: 'antigo', visivelA: ['p1'] })
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { clienteId: 'novo', valeDesde: '2024-03-10' })
  const janelasBase = [{ id: 'j2', inicio: '10:00', fim: '11:00', pontoIds: ['a'], metaPct: 80 }]
  const checkpoints = [{ ...dados.checkpoints[0]!, nome: 'Cofre do novo' }]
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { janelasBase, checkpoints, nome: 'Ronda do novo' })
  const deNovo = { janelasBase: dados.janelasBase, ate: '2024-03-12T12:00:00.000Z' }
  await servidor.gatilhos.esperar()
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { programasAnteriores: [deNovo] })
  const deAntes = async (...clientesPermitidos: string[]) => {
    await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos } })
    return noServidor<typeof import('../../programar/servidor/rondasQueMudaram.funcao')>(
      'rondasQueMudaram',
      central,
    )({})
  }
  const [ronda, ...outras] = await deAntes('antigo')
  expect([ronda, outras]).toMatchObject([{ ...dados, id }, []])
  expect(JSON.stringify(ronda)).not.toMatch(/novo|10:00/)
  expect(['2024-03-09', '2024-03-10'].map(dia => diasDoCliente(ronda!, 'antigo', [dia]).length)).toEqual([1, 0])
  expect([await deAntes('novo'), await deAntes()]).toEqual([[], []])
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('corrigido o cliente de uma ronda, as voltas de um ano passam aos poucos, sem segurar o servidor', async () => {
  const { id, ...dados } = rondaDe('antiga', { clienteId: 'errado' })
  const lote = banco.lote().gravar(`${RAIZ}/rondas/${id}`, dados)
  const volta = { rondaId: id, clienteId: 'errado', postoId: 'p1', data: '2023-01-10', passagens: [] }
  for (let n = 0; n < 120; n++) lote.gravar(`${RAIZ}/rondas_execucoes/${id}-${n}`, volta)
  await banco.escrever(lote)
  await servidor.gatilhos.esperar()
  const escrever = vi.spyOn(Banco.prototype, 'escrever')
  onTestFinished(() => escrever.mockRestore())
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { clienteId: 'certo', valeDesde: SEMPRE })
  await servidor.gatilhos.esperar()
  expect(Math.max(...escrever.mock.calls.map(([{ escritas }]) => escritas.length))).toBeLessThan(100)
  const certas = await banco.buscar(`${RAIZ}/rondas_execucoes`, { filtros: [['clienteId', '==', 'certo']] })
  expect(certas).toHaveLength(120)
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('dito tarde que a ronda passou a outro cliente, vão com ela as noites feitas e contadas desde então, e voltam se se desfaz', async () => {
  const { id, ...dados } = rondaDe('tarde', { clienteId: 'antigo' })
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  for (const dia of ['2024-04-09', '2024-04-10']) await cobrir({ id, ...dados }, dia)
  // A noite de 9 acaba na madrugada de 10.
  const daVespera = { iniciadaEm: '2024-04-10T02:00:00-03:00', data: '2024-04-10' }
  const feita = { rondaId: id, clienteId: 'antigo', postoId: 'p1', status: 'concluida', passagens: [], trilha: [] }
  const deMadrugada = { ...feita, ...daVespera }
  await banco.gravar(`${RAIZ}/rondas_execucoes/${id}-madrugada`, deMadrugada)
  for (const dia of ['2024-04-09', '2024-04-10'])
    await banco.gravar(`${RAIZ}/rondas_fotos/${id}-${dia}`, { execucaoId: `${id}-${dia}`, clienteId: 'antigo' })
  const contada = (rondaId: string) => ({ rondaId, janela: `${rondaId}, 22:00–04:00`, pct: 83 })
  for (const data of ['2024-04-09', '2024-04-10'])
    await banco.gravar(`${RAIZ}/rondas_resumos/antigo_${data}_p1`, {
      ...{ data, clienteId: 'antigo', postoId: 'p1' },
      placar: [contada(id), contada('fica')],
    })
  async function placares() {
    const resumos = await banco.buscar<ResumoDaNoite>(`${RAIZ}/rondas_resumos`, {
      filtros: [['data', '>=', '2024-04-09']],
    })
    const nossos = resumos.filter(({ data }) => data <= '2024-04-10')
    return nossos.map(({ id: qual, placar }) => [qual, ...placar.map(({ janela }) => janela.split(',')[0]).sort()])
  }
  const passar = async (clienteId: string) => {
    await banco.atualizar(`${RAIZ}/rondas/${id}`, { clienteId, valeDesde: '2024-04-10' })
    await servidor.gatilhos.esperar()
    const donos = ['rondas_execucoes', 'rondas_sem_trilha', 'rondas_fotos'].map(async colecao => {
      const feitas = await banco.buscar<{ clienteId: string }>(`${RAIZ}/${colecao}`)
      return feitas.filter(feita => feita.id.startsWith(id)).map(feita => feita.clienteId)
    })
    return Promise.all(donos)
  }
  const soADe10 = ['antigo', 'novo', 'antigo']
  expect(await passar('novo')).toEqual([soADe10, soADe10, soADe10.slice(0, 2)])
  const dia9 = ['antigo_2024-04-09_p1', 'fica', id]
  expect(await placares()).toEqual([dia9, ['antigo_2024-04-10_p1', 'fica'], ['novo_2024-04-10_p1', id]])
  expect((await passar('antigo')).flat()).toEqual(Array(8).fill('antigo'))
  expect(await placares()).toEqual([dia9, ['antigo_2024-04-10_p1', 'fica', id]])
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('a ronda que vai para o posto de outro cliente deixa ao de antes o que já se fez no dele', async () => {
  const { id, ...dados } = rondaDe('mudou-de-posto', { clienteId: 'antigo' })
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  await cobrir({ id, ...dados }, hoje())
  await banco.atualizar(`${RAIZ}/rondas/${id}`, { clienteId: 'novo', postoId: 'p2' })
  await servidor.gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/rondas_execucoes/${id}-${hoje()}`)).toMatchObject({ clienteId: 'antigo' })
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('as ruas por trás de uma ronda, para quem a pode ler', async () => {
  const mapa = await mapaDe(central, `praca-${NOITE}`)
  expect(mapa).toMatchObject({ imagem: 'data:image/jpeg;base64,cnVhcw==', quadro: { zoom: 18 } })
  expect(mapas[0]?.searchParams.get('center')?.split(',').map(Number).map(Math.round)).toEqual([-22, -43])
  expect(await mapaDe(guarda, `praca-${NOITE}`)).toBeNull()
  expect(mapas).toHaveLength(1)
})

test('quem sai do ponto base é avisado com quem o supervisiona, e não por cima de um alarme da central', async () => {
  const ha = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()
  const ronda = rondaDe('viva', {
    janelasBase: [{ id: 'j', inicio: horaDoInstante(ha(120)), fim: horaDoInstante(ha(-120)), pontoIds: ['a'] }],
    alertasBase: {
      ativo: true,
      toleranciaMin: 10,
      repetirMin: 10,
      avisarVigilante: true,
      silencioJustificativaMin: 30,
      supervisores: [uids.Operacional!, uids.Admin!],
    },
  })
  await banco.gravar(`${RAIZ}/rondas/viva`, ronda)
  const execucao = {
    rondaId: 'viva',
    funcionarioNome: 'Rui',
    iniciadaPorUid: uids.Colaborador,
    data: diaNoFuso(ha(60)),
    iniciadaEm: ha(60),
    status: 'em_andamento',
    trilha: [{ lat: -22, lng: -43, em: ha(40) }],
    ultimaPosicao: { lat: -22.1, lng: -43, em: ha(1) },
    regra: carimbarRegra(ronda),
  }
  await banco.gravar(`${RAIZ}/rondas_execucoes/viva`, execucao)
  await banco.gravar(`${RAIZ}/equipe_avisos/${uids.Admin}`, { texto: 'Ligue já', alarme: true, lidoEm: null })
  const aviso = async (uid = '') => (await banco.ler<{ texto: string }>(`${RAIZ}/equipe_avisos/${uid}`))?.texto
  const alertas = async () =>
    (await banco.ler<{ alertasBase?: object[] }>(`${RAIZ}/rondas_execucoes/viva`))?.alertasBase?.length

  await banco.atualizar(`${RAIZ}/rondas_execucoes/viva`, { justificativasBase: [{ em: ha(5), texto: '', por: '' }] })
  await rotinas.rodar('alertarBases', 'alfa')
  expect(await alertas()).toBeUndefined()
  await banco.atualizar(`${RAIZ}/rondas_execucoes/viva`, { justificativasBase: [] })
  for (let vez = 0; vez < 2; vez++) await rotinas.rodar('alertarBases', 'alfa')
  expect(await alertas()).toBe(1)
  expect(await aviso(uids.Colaborador)).toMatch(/^Você está fora do ponto base há/)
  expect(await aviso(uids.Operacional)).toMatch(/^viva: Rui está fora do ponto base há/)
  expect(await aviso(uids.Admin)).toBe('Ligue já')

  // Foi-se embora há um quarto de hora, e ninguém o rendeu.
  const saida = { status: 'concluida', finalizadaEm: ha(15) }
  await banco.atualizar(`${RAIZ}/rondas_execucoes/viva`, saida)
  await rotinas.rodar('alertarBases', 'alfa')
  expect(await aviso(uids.Operacional)).toBe(
    `viva: ninguém no ponto base desde as ${horaDoInstante(saida.finalizadaEm)}.`,
  )
  await banco.gravar(`${RAIZ}/equipe_avisos/${uids.Operacional}`, { texto: 'Lido' })
  await rotinas.rodar('alertarBases', 'alfa')
  expect(await aviso(uids.Operacional)).toBe('Lido')
})

test('o alarme que só um supervisor ouviria toca na operação quando ele já não entra, e também nela quando ele está de férias', async () => {
  const ha = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()
  const { id, ...dados } = rondaDe('guarita', {
    janelasBase: [{ id: 'j', inicio: horaDoInstante(ha(120)), fim: horaDoInstante(ha(-120)), pontoIds: ['a'] }],
  })
  const supervisor = `${RAIZ}/usuarios/${uids.RH}`
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { postosPermitidos: ['p1'] } })
  const quemOuve = async (escolhidos: readonly (string | undefined)[]) => {
    const pessoas = ['RH', 'Operacional', 'Admin', 'Financeiro'] as const
    for (const papel of pessoas) await banco.gravar(`${RAIZ}/equipe_avisos/${uids[papel]}`, {})
    const alertasBase = { ativo: true, toleranciaMin: 10, repetirMin: 10, supervisores: escolhidos }
    await banco.gravar(`${RAIZ}/rondas/${id}`, { ...dados, alertasBase })
    await banco.apagar(`${RAIZ}/rondas_pontos_vazios/${id}`)
    await rotinas.rodar('alertarBases', 'alfa')
    const avisos = await Promise.all(
      pessoas.map(papel => banco.ler<{ texto?: string }>(`${RAIZ}/equipe_avisos/${uids[papel]}`)),
    )
    return pessoas.filter((_, i) => avisos[i]?.texto?.startsWith('guarita: ninguém no ponto base'))
  }
  expect(await quemOuve([uids.RH])).toEqual(['RH'])
  await banco.atualizar(supervisor, { funcionarioId: 'rui' })
  await banco.gravar(`${RAIZ}/ferias/rui`, {
    funcionarioId: 'rui',
    inicio: hoje(),
    diasGozados: 20,
    fim: hoje(),
    status: 'Agendada',
  })
  expect(await quemOuve([uids.RH])).toEqual(['RH', 'Operacional', 'Admin'])
  expect(await quemOuve([uids.RH, uids.Financeiro])).toEqual(['RH', 'Financeiro'])

  // Saiu da empresa, e ninguém lhe desativou a conta.
  await banco.apagar(`${RAIZ}/ferias/rui`)
  await banco.gravar(`${RAIZ}/funcionarios/rui`, { nome: 'Rui', status: 'Ativo' })
  expect(await quemOuve([uids.RH])).toEqual(['RH'])
  await banco.atualizar(`${RAIZ}/funcionarios/rui`, { status: 'Desligado', desligamentoEm: '2024-01-31' })
  expect(await quemOuve([uids.RH])).toEqual(['RH', 'Operacional', 'Admin'])

  // Passou a cuidar de outra região.
  await banco.atualizar(`${RAIZ}/funcionarios/rui`, { status: 'Ativo', desligamentoEm: null })
  await banco.atualizar(supervisor, { permissoes: { postosPermitidos: ['p2'] } })
  expect(await quemOuve([uids.RH])).toEqual(['Operacional', 'Admin'])
  await banco.atualizar(supervisor, { permissoes: {} })

  await banco.atualizar(supervisor, { ativo: false })
  expect(await quemOuve([uids.RH])).toEqual(['Operacional', 'Admin'])
  expect(await quemOuve([uids.RH, uids.Financeiro])).toEqual(['Financeiro'])
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { postosPermitidos: ['p2'] } })
  expect(await quemOuve([uids.RH])).toEqual(['Admin'])
  expect(await quemOuve([])).toEqual([])
  await banco.apagar(`${RAIZ}/rondas/${id}`)
  await banco.atualizar(supervisor, { ativo: true })
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: {} })
})

test('quem já não é cliente, ou ainda não o era, não recebe o resumo de uma noite em que ninguém lhe devia nada', async () => {
  const semServico = [{ de: NOITE, ate: NOITE }]
  const marcada = new Date('2024-03-05T09:10:00Z')
  for (const [id, resto] of Object.entries({ 'com-contrato': {}, 'sem-contrato': { semServico } })) {
    await banco.gravar(`${RAIZ}/clientes/${id}`, { nome: id, email: `${id}@exemplo.com.br` })
    const { id: _, ...ronda } = rondaDe(id, { clienteId: id, postoId: id, resumoDiarioCliente: true, ...resto })
    await banco.semGatilhos().gravar(`${RAIZ}/rondas/${id}`, ronda)
  }
  const antes = smtp.cartas.length
  await rotinas.rodar('resumoDasNoites', 'alfa', marcada)
  const destinos = smtp.cartas.slice(antes).flatMap(({ para }) => para)
  expect(destinos.filter(para => para.endsWith('contrato@exemplo.com.br'))).toEqual(['com-contrato@exemplo.com.br'])
  for (const id of ['com-contrato', 'sem-contrato']) await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('o cliente da base que o escritório desativou ao meio-dia lê que ela cumpriu até lá', async () => {
  const { id, ...dados } = rondaDe('guarita', {
    clienteId: 'c4',
    resumoDiarioCliente: true,
    janelasBase: [{ id: 'j', inicio: '07:00', fim: '19:00', pontoIds: ['a'], metaPct: 90 }],
  })
  await banco.gravar(`${RAIZ}/rondas/${id}`, dados)
  await banco.gravar(`${RAIZ}/clientes/c4`, { nome: 'Portão', email: 'sindico@c4.example' })
  await cobrir({ id, ...dados })
  await banco.atualizar(`${RAIZ}/rondas/${id}`, {
    status: 'Inativo',
    pausas: [{ de: `${NOITE}T12:00:00-03:00`, ate: null }],
  })
  await rotinas.rodar('resumoDasNoites', 'alfa', new Date('2024-03-05T09:10:00Z'))
  const carta = smtp.cartas.find(({ para }) => para.includes('sindico@c4.example'))
  expect(carta?.texto.replace(/\s+/g, ' ')).toContain('guarita — Das 07:00 às 12:00: CUMPRIU')
  const [resumo] = await banco.buscar<ResumoDaNoite>(`${RAIZ}/rondas_resumos`, { filtros: [['clienteId', '==', 'c4']] })
  expect(resumo?.placar).toMatchObject([{ pct: 100, metaCumprida: true }])
  await banco.apagar(`${RAIZ}/rondas/${id}`)
})

test('do ponto em que ninguém apareceu avisa-se depois da tolerância, e só no dia e na hora dele', () => {
  const as = (hora: string, dia = NOITE) => Date.parse(`${dia}T${hora}:00-03:00`)
  const ronda = rondaDe('praça', {
    // Só à segunda-feira.
    diasSemana: [1],
    alertasBase: { ativo: true, toleranciaMin: 10, repetirMin: 30, supervisores: ['u'] } as never,
  })
  const dizer = (hora: number, resto: Partial<Ronda> = {}, saiu?: number, dito?: number) => {
    const [fim, ditoEm] = [saiu, dito].map(ms => (ms ? new Date(ms).toISOString() : undefined))
    return alertaDoPontoVazio({ ...ronda, ...resto }, fim ? [{ finalizadaEm: fim }] : [], ditoEm, hora)
  }
  const desde = (hora: string) => `praça: ninguém no ponto base desde as ${hora}.`
  const terca = '2024-03-05'
  expect([dizer(as('21:59')), dizer(as('22:10')), dizer(as('22:11')), dizer(as('03:00', terca))]).toEqual([
    null,
    null,
    desde('22:00'),
    desde('22:00'),
  ])
  expect(dizer(as('23:00', terca))).toBeNull()
  expect(dizer(as('23:00'), { criadoEm: '2024-03-05T01:30:00Z' })).toBe(desde('22:30'))
  expect(dizer(as('23:00'), { pausas: [{ de: '2024-03-05T00:00:00Z', ate: null }] })).toBeNull()
  expect(dizer(as('23:00'), { semServico: [{ de: NOITE, ate: NOITE }] })).toBeNull()
  expect(dizer(as('22:30'), {}, undefined, as('22:11'))).toBeNull()
  expect(dizer(as('22:41'), {}, undefined, as('22:11'))).toBe(desde('22:00'))
  // Alguém veio depois do aviso, e saiu.
  expect(dizer(as('22:31'), {}, as('22:20'), as('22:11'))).toBe(desde('22:20'))
})
