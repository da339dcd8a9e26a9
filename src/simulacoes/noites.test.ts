import { noServidor } from '@nuvem/cliente/funcoes'
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { onTestFinished, vi } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { rankingDePrestadores } from '@/noites/aovivo/bi'
import { lerTitulosDosEventos } from '@/noites/livros/servidor/lerTitulosDosEventos'
import { retornoDoBanco } from '@/noites/remessas/paraTestes'
import type { FaturaDeEvento, PresencaDeEvento } from '@/noites/tipos'
import { abrirEscritorio } from './noites/escritorio/paraTestes'
import { conferirFornecedores, mandarFornecedor, montarFornecedores } from './noites/fornecedores/paraTestes'
import { viverNoite } from './noites/noite/paraTestes'
import {
  CASAS,
  type Casa,
  CONTA,
  cobradoEm,
  EMPRESA,
  type Funcao,
  montarEmpresa,
  NA_GAVETA,
  type Noite,
  pixDoArquivo,
} from './noites/paraTestes'
import { abrirPorta, type Porta } from './noites/porta/paraTestes'
import { simular, type Vida } from './paraTestes'

/*
 * Um mês de festas em quatro casas: quem se escalou e não vem, manda o primo ou chega tarde, quem o substitui, quem sai cedo, quem recebe
 * em dinheiro de madrugada, a casa que paga metade. A verdade é quem trabalhou e o que se combinou com ele e com a casa.
 */

const COMECA = '2026-09-07'
const AMBIENTE = 'alfa'
const RUBRICA =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
const lerTermo = noServidor<typeof import('@/eventos/termo/servidor/termoDoEvento.funcao')>('termoDoEvento')

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  onTestFinished(() => void vi.unstubAllGlobals())
  const semanas = inteira ? 4 : 2
  const { locais, gente } = await montarEmpresa(vida, inteira ? 90 : 50)
  await montarFornecedores(vida)
  const escritorio = abrirEscritorio(vida, chaveDaContaQuePaga(CONTA))
  const portas = new Map<string, Porta>()
  for (const [i, { id, tablet }] of CASAS.entries()) {
    const porta = await abrirPorta(vida, locais.get(id)!, tablet, gente[i]!)
    onTestFinished(() => porta.fechar())
    portas.set(id, porta)
  }

  const agenda: { quando: string; fazer: () => Promise<unknown> }[] = []
  const marcar = (dia: Dia, hora: string, fazer: () => Promise<unknown>) => {
    const quando = `${dia} ${hora}`
    const onde = agenda.findIndex(um => um.quando > quando)
    agenda.splice(onde < 0 ? agenda.length : onde, 0, { quando, fazer })
  }
  /** As horas contam-se da meia-noite do dia da festa: a 28ª é quatro da madrugada. */
  const entre = (data: Dia) => (de: number, ate: number, fazer: () => Promise<unknown>) => {
    const minutos = sorte.inteiro(Math.round(de * 60), Math.round(ate * 60) - 1)
    const hora = [Math.floor(minutos / 60) % 24, minutos % 60].map(n => String(n).padStart(2, '0')).join(':')
    marcar(somarDias(data, Math.floor(minutos / 1440)), hora, fazer)
  }

  // ── a verdade ──
  const noites: Noite[] = []
  const mandados: Awaited<ReturnType<typeof mandarFornecedor>>[] = []
  const recebeu = new Map<string, number>()
  const receber = (id: string, centavos: number) => recebeu.set(id, (recebeu.get(id) ?? 0) + centavos)
  let naGaveta = NA_GAVETA
  const pagarEmDinheiro = (id: string, centavos: number) => {
    receber(id, centavos)
    naGaveta -= centavos
  }
  const custaACasa = ({ casa: dela, trabalharam }: Noite) =>
    [...trabalharam.values()].reduce((soma, { funcao }) => soma + cobradoEm(dela, funcao), 0)

  /** A casa não assina mais do que ela própria contou; a menos, não se queixa. */
  async function assinarTermo(noite: Noite) {
    await escritorio.acertarFatura(noite.id)
    const token = await escritorio.mandarTermo(noite.id)
    if (!token) return
    const link = { orgId: AMBIENTE, eventoId: noite.id, token, ponta: 'casa' as const }
    const { hash, resumo } = await lerTermo(link)
    const visto = { hash, totalCentavos: resumo!.totalGeralCentavos }
    if (visto.totalCentavos > custaACasa(noite)) return
    await lerTermo({ ...link, assinatura: { nome: 'Rita Lopes', cargo: 'Gerente', rubrica: RUBRICA, visto } })
    await casa.servidor.gatilhos.esperar()
  }

  async function receberPedido(dela: Casa, data: Dia, de: number, ate: number) {
    const quantos = { Vigilante: sorte.inteiro(1, 4), Recepção: sorte.inteiro(0, 2), Copa: sorte.inteiro(0, 1) }
    const [inicio, fim] = [de, ate].map(hora => `${String(hora % 24).padStart(2, '0')}:00`)
    const pedido = { casa: locais.get(dela.id)!, data, inicio: inicio!, fim: fim!, quantos }
    const { id, escalados } = await escritorio.criarNoite(pedido)
    const esperados = new Map(escalados.map(e => [e.prestadorId, e.funcao as Funcao]))
    const noite: Noite = {
      ...{ id, casa: dela, data, de, ate, esperados, chamados: new Set(), lugarDe: new Map(), trabalharam: new Map() },
      faltaram: new Set(),
      vigilantes: quantos.Vigilante > 0,
    }
    noites.push(noite)
    marcar(somarDias(hoje(), 1), '12:00', async () => {
      for (const quem of [...esperados.keys()]) {
        if (sorte.chance(0.1)) continue
        const vem = sorte.chance(0.9)
        await escritorio.responder(id, quem, vem ? 'confirmado' : 'recusado')
        if (!vem) esperados.delete(quem)
      }
    })
    marcar(somarDias(data, -1), '17:00', async () => {
      for (const { prestadorId, funcao } of await escritorio.repor(id)) esperados.set(prestadorId, funcao as Funcao)
    })
    const recados = {
      ...{ sairam: new Map(), metade: new Set<string>(), emDinheiro: new Set<string>() },
      ...{ outraFuncao: new Map(), primos: new Map() },
    }
    marcar(data, '10:15', async () => {
      if (sorte.chance(0.35)) mandados.push(await mandarFornecedor(vida, noite, portas.get(dela.id)!, entre(data)))
    })
    marcar(data, '10:30', async () =>
      viverNoite(noite, recados, {
        ...{ vida, noites, gente, pagarEmDinheiro, entre: entre(data), porta: portas.get(dela.id)! },
        trocarPorTelefone: (sai, entra, funcao) => escritorio.trocar(id, sai, entra, funcao),
        desmarcar: () => escritorio.desmarcar(id),
        avisos: () => escritorio.avisosDe(id),
      }),
    )
    for (let dia = 1; dia <= 5; dia++) {
      marcar(somarDias(data, dia), '10:00', () => escritorio.cuidar(id, recados, 'gaveta'))
      if (dela.assina) marcar(somarDias(data, dia), '11:00', () => assinarTermo(noite))
    }
  }

  /** De quinta a sábado, e às vezes também à tarde. */
  async function receberPedidos(segunda: Dia) {
    for (const data of [3, 4, 5].map(dia => somarDias(segunda, dia)))
      for (const dela of CASAS) {
        if (sorte.chance(0.08)) await receberPedido(dela, data, 13, 19)
        if (sorte.chance(inteira ? 0.6 : 0.4)) await receberPedido(dela, data, 20, 28)
      }
  }

  async function pagarNaTerca() {
    const arquivo = await escritorio.pagarAEquipe()
    const pix = pixDoArquivo(arquivo)
    if (!pix.length) return
    const ditos = pix.map(() => (sorte.chance(0.03) ? 'AN' : '00'))
    for (const [i, { id, centavos }] of pix.entries()) if (ditos[i] === '00') receber(id, centavos)
    marcar(somarDias(hoje(), 1), '09:00', () => escritorio.lerRetorno(retornoDoBanco(arquivo, ditos)))
  }

  /** A casa paga o que a fatura lhe diz: no dia, ou metade logo, em dinheiro, e o resto daí a um mês. */
  async function receberDasCasas() {
    for (const fatura of await casa.ler<FaturaDeEvento>('eventos_faturas')) {
      const { status, clienteId, dataVencimento, recebimentos, totalCentavos } = fatura
      if (status !== 'emitida') continue
      if (CASAS.find(({ id }) => id === clienteId)!.pagaMetade && !recebimentos) {
        const metade = Math.floor(totalCentavos / 2)
        naGaveta += metade
        await escritorio.receber(fatura, metade, 'gaveta', somarDias(hoje(), 30))
      } else if (dataVencimento <= hoje() && sorte.chance(0.2)) {
        await escritorio.receber(fatura, totalCentavos - (fatura.valorPagoCentavos ?? 0), 'banco')
      }
    }
  }

  for (let semana = 0; semana < semanas; semana++)
    marcar(somarDias(COMECA, 7 * semana), '10:00', () => receberPedidos(somarDias(COMECA, 7 * semana)))
  for (let semana = 1; semana <= semanas + 2; semana++) {
    const terca = somarDias(COMECA, 7 * semana + 1)
    marcar(terca, '11:00', pagarNaTerca)
    marcar(somarDias(terca, 1), '15:00', async () => {
      for (const { id, assina } of CASAS) if (!assina) await escritorio.cobrar(id, EMPRESA)
    })
  }
  for (let dia = 0; dia < 7 * semanas + 50; dia++) marcar(somarDias(COMECA, dia), '16:30', receberDasCasas)

  while (agenda.length) {
    const { quando, fazer } = agenda.shift()!
    const [dia = '', hora] = quando.split(' ')
    casa.em(dia, hora)
    await fazer()
  }

  // ── o veredicto ──
  const conferir = (assunto: string, deve: number, teve: number, oQue: string) =>
    balanco.anotar(assunto, deve === teve ? 'certas' : 'erradas', `${oQue}: ${teve} por ${deve}`, teve - deve)
  const devido = new Map<string, number>()
  for (const { trabalharam } of noites)
    for (const [id, { devidoCentavos }] of trabalharam) devido.set(id, (devido.get(id) ?? 0) + devidoCentavos)
  for (const id of new Set([...devido.keys(), ...recebeu.keys()]))
    conferir('pagamento da equipe', devido.get(id) ?? 0, recebeu.get(id) ?? 0, id)

  const presencas = await casa.ler<PresencaDeEvento>('eventos_presencas')
  const faturas = await casa.ler<FaturaDeEvento>('eventos_faturas')
  for (const { id, nome } of CASAS) {
    const delas = noites.filter(n => n.casa.id === id)
    const pagou = faturas.reduce((soma, f) => soma + (f.clienteId === id ? (f.valorPagoCentavos ?? 0) : 0), 0)
    conferir(
      'o que a casa pagou',
      delas.reduce((soma, noite) => soma + custaACasa(noite), 0),
      pagou,
      nome,
    )
  }
  // Os livros contam a noite no mês dela, e a guia do caixa não lhes acrescenta nada.
  const periodo = { de: COMECA.slice(0, 7), ate: hoje().slice(0, 7) }
  const titulos = await lerTitulosDosEventos(casa.banco, AMBIENTE, periodo, hoje())
  const { receitaBrutaCentavos, resultadoCentavos } = montarDre({ ...titulos, ...periodo, empresaId: EMPRESA })
  const receita = noites.reduce((soma, noite) => soma + custaACasa(noite), 0)
  const custo = [...devido.values()].reduce((soma, centavos) => soma + centavos, 0)
  conferir('resultado do período', receita, receitaBrutaCentavos, 'receita')
  conferir('resultado do período', custo, receitaBrutaCentavos - resultadoCentavos, 'custo')

  // Ninguém é dado por faltoso, ou por extra, por ter feito o que se combinou.
  const eventos = await Promise.all(noites.map(({ id }) => casa.lerEvento(id)))
  const agora = { hojeISO: hoje(), agoraHHMM: '12:00' }
  for (const { prestadorId, faltas } of rankingDePrestadores(eventos, presencas, { de: COMECA, ate: hoje() }, agora)) {
    const faltou = noites.filter(({ faltaram }) => faltaram.has(prestadorId)).length
    balanco.anotar('faltas', faltas <= faltou ? 'certas' : 'acusacoes', `${prestadorId}: ${faltas}, e foram ${faltou}`)
  }

  for (const { id, casa: dela, data, trabalharam } of noites) {
    const daNoite = presencas.filter(p => p.eventoId === id)
    const dentro = daNoite.map(p => p.prestadorId)
    for (const quem of new Set([...dentro, ...trabalharam.keys()])) {
      const certa = dentro.includes(quem) === trabalharam.has(quem)
      const extra = certa && daNoite.some(p => p.prestadorId === quem && p.foraDaEscala)
      const resposta = extra ? 'acusacoes' : certa ? 'certas' : 'erradas'
      balanco.anotar('quem esteve na casa', resposta, `${quem}, ${dela.nome} em ${data}`)
    }
  }
  await conferirFornecedores(vida, mandados)
  const gaveta = (await casa.ler<ContaFinanceira>('contas_financeiras')).find(({ id }) => id === 'gaveta')
  conferir('caixa em dinheiro', naGaveta, gaveta?.saldo?.valorCentavos ?? 0, 'a gaveta')
}

simular({ nome: 'noites', comeca: COMECA, viver })
