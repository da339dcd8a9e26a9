import { noServidor } from '@nuvem/cliente/funcoes'
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { onTestFinished, vi } from 'vitest'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { FaturaDeEvento, PresencaDeEvento } from '@/eventos/tiposDaNoite'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { conforme } from './mundos'
import { abrirBanco } from './noites/banco/paraTestes'
import { abrirEscritorio } from './noites/escritorio/paraTestes'
import { abrirFinanceiro } from './noites/financeiro/paraTestes'
import { conferirFornecedores, mandarFornecedor, montarFornecedores } from './noites/fornecedores/paraTestes'
import { abrirMesa } from './noites/mesa/paraTestes'
import { viverNoite } from './noites/noite/paraTestes'
import {
  AMBIENTE,
  CASAS,
  type Casa,
  CONTA,
  chaveDe,
  custaACasa,
  diariaEm,
  EMPRESA,
  type Funcao,
  montarEmpresa,
  NA_GAVETA,
  type Noite,
} from './noites/paraTestes'
import { abrirPorta, type Porta } from './noites/porta/paraTestes'
import { conferirTudo } from './noites/veredicto/paraTestes'
import { criarAgenda, simular, type Vida } from './paraTestes'

/*
 * Um mês de festas em quatro casas: quem se escalou e não vem, manda o primo ou chega tarde, quem o substitui, quem sai cedo, quem recebe
 * em dinheiro de madrugada, a casa que paga metade. A verdade é quem trabalhou e o que se combinou com ele e com a casa.
 */

/** No mundo difícil, as noites passam de um ano para o outro. */
const COMECA = conforme('2026-09-07', '2026-12-07')
const RUBRICA =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
const lerTermo = noServidor<typeof import('@/eventos/termo/servidor/termoDoEvento.funcao')>('termoDoEvento')

async function viver(vida: Vida) {
  const { casa, sorte, inteira } = vida
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  onTestFinished(() => void vi.unstubAllGlobals())
  const semanas = inteira ? 4 : 2
  const { locais, gente } = await montarEmpresa(vida, inteira ? 90 : 50)
  await montarFornecedores(vida)
  const mesa = abrirMesa(vida)
  const escritorio = abrirEscritorio(vida, mesa)
  const financeiro = abrirFinanceiro(vida, mesa, chaveDaContaQuePaga(CONTA))
  const portas = new Map<string, Porta>()
  for (const [i, { id, tablet }] of CASAS.entries()) {
    const porta = await abrirPorta(vida, locais.get(id)!, tablet, gente[i]!)
    onTestFinished(() => porta.fechar())
    portas.set(id, porta)
  }

  const { marcar, viverTudo } = criarAgenda(casa)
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
    receber(chaveDe(id), centavos)
    naGaveta -= centavos
  }
  const contestou = new Map<string, number>()

  /** A casa não assina mais do que ela própria contou; a menos, não se queixa. */
  async function assinarTermo(noite: Noite) {
    await escritorio.acertarFatura(noite.id)
    const token = await escritorio.mandarTermo(noite.id)
    if (!token) return
    const link = { orgId: AMBIENTE, eventoId: noite.id, token, ponta: 'casa' as const }
    const { hash, resumo } = await lerTermo(link)
    const visto = { hash, totalCentavos: resumo!.totalGeralCentavos }
    if (visto.totalCentavos! > custaACasa(noite)) return
    await lerTermo({ ...link, assinatura: { nome: 'Rita Lopes', cargo: 'Gerente', rubrica: RUBRICA, visto } })
    await casa.servidor.gatilhos.esperar()
  }

  const pagarAEquipe = abrirBanco(vida, { financeiro, marcar, receber })

  async function receberPedido(dela: Casa, data: Dia, de: number, ate: number) {
    const quantos = { Vigilante: sorte.inteiro(1, 4), Recepção: sorte.inteiro(0, 2), Copa: sorte.inteiro(0, 1) }
    const [inicio, fim] = [de, ate].map(hora => `${String(hora % 24).padStart(2, '0')}:00`)
    const pedido = { casa: locais.get(dela.id)!, data, inicio: inicio!, fim: fim!, quantos }
    const liberaSaida = sorte.chance(0.3) ? fim! : ''
    const { id, escalados } = await escritorio.criarNoite({ ...pedido, liberaSaida })
    const esperados = new Map(escalados.map(e => [e.prestadorId, e.funcao as Funcao]))
    const noite: Noite = {
      ...{ id, casa: dela, data, de, ate, esperados, chamados: new Set(), lugarDe: new Map(), trabalharam: new Map() },
      ...{ faltaram: new Set(), aumento: { paga: 0, cobra: 0 } },
      vigilantes: quantos.Vigilante > 0,
      soSaemNoFim: !!liberaSaida,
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
    const cuidarEm = (dia: Dia) => {
      marcar(dia, '10:00', () => escritorio.cuidar(id, recados, 'gaveta'))
      if (dela.assina) marcar(dia, '11:00', () => assinarTermo(noite))
    }
    marcar(data, '10:15', async () => {
      const outra = noites.some(n => n !== noite && n.casa === dela && n.data === data)
      if (!outra && sorte.chance(0.35))
        mandados.push(await mandarFornecedor(vida, noite, portas.get(dela.id)!, entre(data)))
    })
    marcar(data, '10:30', async () =>
      viverNoite(noite, recados, {
        ...{ vida, noites, gente, pagarEmDinheiro, entre: entre(data), porta: portas.get(dela.id)! },
        esquecido(quem) {
          marcar(queixaDe(data), '18:00', () => escritorio.lancarEsquecido(id, quem))
          cuidarEm(somarDias(queixaDe(data), 1))
        },
        trocarPorTelefone: (sai, entra, funcao) => escritorio.trocar(id, sai, entra, funcao),
        desmarcar: () => escritorio.desmarcar(id),
        avisos: () => escritorio.avisosDe(id),
      }),
    )
    if (sorte.chance(0.05)) marcar(somarDias(data, 1), '12:00', async () => noite.desmarcada || escritorio.reabrir(id))
    if (!dela.assina && sorte.chance(0.12)) marcar(somarDias(data, 2), '15:00', () => aumentar(noite))
    for (let dia = 1; dia <= 5; dia++) cuidarEm(somarDias(data, dia))
  }

  /** Era véspera de feriado: combinou-se depois mais por cada vigilante. Quem já tinha recebido ficou com o que lhe deram. */
  async function aumentar(noite: Noite) {
    const { id, casa: dela, trabalharam } = noite
    const presencas = await casa.ler<PresencaDeEvento>('eventos_presencas')
    const pagas = presencas.filter(p => p.eventoId === id && p.pagamento === 'pago').map(p => p.prestadorId)
    if (![...trabalharam.values()].some(({ funcao }) => funcao === 'Vigilante')) return
    noite.aumento = { paga: 30_00, cobra: 50_00 }
    for (const [quem, diaria] of trabalharam)
      if (diaria.funcao === 'Vigilante' && !pagas.includes(quem))
        diaria.devidoCentavos += diaria.devidoCentavos < diariaEm(dela, 'Vigilante') ? 15_00 : 30_00
    await escritorio.aumentar(id, 'Vigilante', noite.aumento)
  }

  /** Na quinta depois da terça em que se pagou aos outros, já com a casa cobrada. */
  const queixaDe = (data: Dia) => somarDias(COMECA, Math.floor(diasEntre(COMECA, data)! / 7) * 7 + 10)

  /** De quinta a sábado, e às vezes também à tarde. */
  async function receberPedidos(segunda: Dia) {
    for (const data of [3, 4, 5].map(dia => somarDias(segunda, dia)))
      for (const dela of CASAS) {
        if (sorte.chance(0.08)) await receberPedido(dela, data, 13, 19)
        if (sorte.chance(inteira ? 0.6 : 0.4)) await receberPedido(dela, data, 20, 28)
      }
  }

  /** A casa paga o que a fatura lhe diz: no dia, ou metade logo, em dinheiro, e o resto daí a um mês. */
  async function receberDasCasas() {
    const faturas = await casa.ler<FaturaDeEvento>('eventos_faturas')
    for (const fatura of faturas.sort((a, b) => a.numero.localeCompare(b.numero))) {
      const { status, clienteId, dataVencimento, recebimentos, totalCentavos } = fatura
      if (status !== 'emitida') continue
      if (CASAS.find(({ id }) => id === clienteId)!.pagaMetade && !recebimentos) {
        const metade = Math.floor(totalCentavos / 2)
        naGaveta += metade
        await financeiro.receber(fatura, metade, 'gaveta', { restoVenceEm: somarDias(hoje(), 30) })
      } else if (dataVencimento <= hoje() && (sorte.chance(0.2) || diasEntre(dataVencimento, hoje())! > 10)) {
        const falta = totalCentavos - (fatura.valorPagoCentavos ?? 0)
        // Diz que alguém chegou a meio da festa, e dá-se-lhe o desconto.
        const descontoCentavos = sorte.chance(0.1) ? 50_00 : 0
        contestou.set(clienteId, (contestou.get(clienteId) ?? 0) + descontoCentavos)
        await financeiro.receber(fatura, falta - descontoCentavos, 'banco', { descontoCentavos })
      }
    }
  }

  for (let semana = 0; semana < semanas; semana++)
    marcar(somarDias(COMECA, 7 * semana), '10:00', () => receberPedidos(somarDias(COMECA, 7 * semana)))
  for (let semana = 1; semana <= semanas + 2; semana++) {
    const terca = somarDias(COMECA, 7 * semana + 1)
    marcar(terca, '11:00', pagarAEquipe)
    marcar(somarDias(terca, 1), '15:00', async () => {
      for (const { id, assina } of CASAS)
        await (assina ? financeiro.refazerComAcerto(id, EMPRESA) : financeiro.cobrar(id, EMPRESA))
    })
  }
  for (let dia = 0; dia < 7 * semanas + 50; dia++) marcar(somarDias(COMECA, dia), '16:30', receberDasCasas)

  await viverTudo()

  await conferirTudo(vida, { noites, recebeu, contestou, naGaveta, porAcertar: financeiro.acertoDe }, COMECA)
  await conferirFornecedores(vida, mandados)
}

simular({ nome: 'noites', comeca: COMECA, viver, mundos: ['dificil'] })
