import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { onTestFinished, vi } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import type { Identificado } from '@/noites/porta/registrar'
import { retornoDoBanco } from '@/noites/remessas/paraTestes'
import type { FaturaDeEvento, PresencaDeEvento } from '@/noites/tipos'
import { abrirEscritorio, type Recados } from './noites/escritorio/paraTestes'
import {
  CASAS,
  CONTA,
  cobradoEm,
  diariaEm,
  EMPRESA,
  type Funcao,
  montarEmpresa,
  NA_GAVETA,
  type Noite,
  pessoa,
  pixDoArquivo,
} from './noites/paraTestes'
import { abrirPorta, type Coordenador, type Porta } from './noites/porta/paraTestes'
import { simular, type Vida } from './paraTestes'

/*
 * Um mês de festas em quatro casas: quem se escalou e não vem, manda o primo ou chega tarde, quem o substitui, quem sai cedo, quem recebe
 * em dinheiro de madrugada. A verdade é quem trabalhou e o que se combinou com ele e com a casa.
 */

const COMECA = '2026-09-07'
const FOTO = 'data:image/jpeg;base64,AAAA'
const PELO_ROSTO = { via: 'rosto' as const, confianca: 0.6 }
const peloCpf = (veredito: 'confere' | 'nao_confere'): Omit<Identificado, 'prestador'> => ({
  via: 'cpf',
  prova: { foto: FOTO, conferencia: { veredito, distancia: veredito === 'confere' ? 0.3 : 0.9, pareceCom: null } },
})
const ninguem: Coordenador = () => null

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  onTestFinished(() => void vi.unstubAllGlobals())
  const semanas = inteira ? 4 : 2
  const { locais, gente } = await montarEmpresa(vida, inteira ? 90 : 50)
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
  /** Um minuto qualquer entre duas horas da noite; depois das 24, é já o dia seguinte. */
  const entre = (data: Dia, de: number, ate: number, fazer: () => Promise<unknown>) => {
    const minutos = sorte.inteiro(de * 60, ate * 60 - 1)
    const hora = String(Math.floor(minutos / 60) % 24).padStart(2, '0')
    marcar(minutos < 1440 ? data : somarDias(data, 1), `${hora}:${String(minutos % 60).padStart(2, '0')}`, fazer)
  }

  // ── a verdade ──
  const noites: Noite[] = []
  const recebeu = new Map<string, number>()
  const receber = (id: string, centavos: number) => recebeu.set(id, (recebeu.get(id) ?? 0) + centavos)
  let naGaveta = NA_GAVETA
  const chamadosEm = (data: Dia) =>
    new Set(noites.flatMap(n => (n.data === data ? [...n.esperados.keys(), ...n.lugarDe.keys()] : [])))
  const livrePara = (data: Dia, funcao: Funcao) => {
    const ocupados = chamadosEm(data)
    const livres = gente.filter(p => !ocupados.has(p.id) && p.funcoes!.includes(funcao))
    return livres.length ? sorte.um(livres) : null
  }

  async function viverNoite(noite: Noite) {
    const { data, esperados, lugarDe, trabalharam, casa: dela } = noite
    const porta = portas.get(dela.id)!
    const recados: Recados = { sairam: new Map(), metade: new Set(), emDinheiro: new Set(), primos: new Map() }
    const trabalhou = (id: string, funcao: Funcao) => {
      const diaria = { funcao, devidoCentavos: diariaEm(dela, funcao) }
      trabalharam.set(id, diaria)
      const cedo = sorte.chance(0.06)
      const sair = () => porta.passar('saida', { id, ...PELO_ROSTO }, ninguem)
      if (cedo) entre(data, 24, 26, sair)
      else if (sorte.chance(0.92)) entre(data, 28, 29, sair)
      else if (sorte.chance(0.5)) recados.sairam.set(id, 'saiu com a van da casa')
      if (cedo && sorte.chance(0.6)) {
        diaria.devidoCentavos /= 2
        recados.metade.add(id)
      }
    }

    /** Quem chega, e o lugar de quem o coordenador lhe dá, se lhe der algum. */
    async function chegar(id: string, noLugarDe: string | null) {
      const funcao = esperados.get(noLugarDe ?? id)
      const esperado = !noLugarDe && esperados.has(id) && ![...lugarDe.values()].includes(id)
      const como = sorte.chance(0.06) ? peloCpf('confere') : PELO_ROSTO
      const recusa = await porta.passar('entrada', { id, ...como }, faltam =>
        noLugarDe && faltam.some(e => e.prestadorId === noLugarDe) ? noLugarDe : null,
      )
      const oQue = `${id} em ${dela.nome}, ${data}${noLugarDe ? `, no lugar de ${noLugarDe}` : ''}: ${recusa || 'entrou'}`
      const podia =
        esperado || (!!noLugarDe && !trabalharam.has(noLugarDe) && ![...lugarDe.values()].includes(noLugarDe))
      balanco.anotar('porta', podia === !recusa ? 'certas' : podia ? 'acusacoes' : 'erradas', oQue)
      if (recusa || !funcao) return
      if (noLugarDe) lugarDe.set(id, noLugarDe)
      trabalhou(id, funcao)
    }

    const avisaram = new Set<string>()
    for (const [id, funcao] of esperados) {
      const sina = sorte.inteiro(1, 100)
      if (sina <= 8) continue
      if (sina <= 12) {
        // O primo que também trabalha por noite.
        const primo = livrePara(data, funcao)
        if (primo) entre(data, 19, 20, () => chegar(primo.id, id))
      } else if (sina <= 14) {
        // O que ninguém conhece, e entra com o CPF dele.
        const primo = pessoa(sorte, `x${noites.length}${id}`, [funcao])
        entre(data, 19, 20, async () => {
          const recusa = await porta.passar('entrada', { id, ...peloCpf('nao_confere') }, ninguem)
          if (recusa) return balanco.anotar('porta', 'acusacoes', `o primo de ${id}: ${recusa}`)
          recados.primos.set(id, primo)
          esperados.delete(id)
          esperados.set(primo.id, funcao)
          trabalharam.set(primo.id, { funcao, devidoCentavos: diariaEm(dela, funcao) })
        })
      } else if (sina <= 26) {
        if (sorte.chance(0.5)) avisaram.add(id)
        entre(data, 21, 23, () => chegar(id, null))
      } else entre(data, 19, 20, () => chegar(id, null))
    }
    // Quem aparece a ver se há trabalho.
    if (sorte.chance(0.3)) {
      const curioso = sorte.um(gente)
      if (!chamadosEm(data).has(curioso.id)) entre(data, 19, 21, () => chegar(curioso.id, null))
    }
    // Às nove, o coordenador chama quem substitua os que faltam.
    marcar(data, '21:00', async () => {
      for (const [id, funcao] of esperados) {
        if (trabalharam.has(id) || avisaram.has(id) || [...lugarDe.values()].includes(id)) continue
        const outro = sorte.chance(0.7) && livrePara(data, funcao)
        if (outro) entre(data, 21.5, 22.5, () => chegar(outro.id, id))
      }
    })
    marcar(somarDias(data, 1), '05:00', async () => {
      if (!sorte.chance(0.25)) return
      for (const [id, { devidoCentavos }] of [...trabalharam].slice(0, sorte.inteiro(1, 2))) {
        if (id.startsWith('x')) continue
        recados.emDinheiro.add(id)
        receber(id, devidoCentavos)
        naGaveta -= devidoCentavos
      }
    })
    marcar(somarDias(data, 1), '10:00', () => escritorio.encerrar(noite.id, recados, 'gaveta'))
  }

  async function receberPedidos(segunda: Dia) {
    for (const data of [3, 4, 5].map(dia => somarDias(segunda, dia)))
      for (const dela of CASAS) {
        if (!sorte.chance(inteira ? 0.65 : 0.4)) continue
        const quantos = { Vigilante: sorte.inteiro(2, 4), Recepção: sorte.inteiro(0, 2), Copa: sorte.inteiro(0, 1) }
        const pedido = { casa: locais.get(dela.id)!, data, inicio: '20:00', fim: '04:00', quantos }
        const { id, escalados } = await escritorio.criarNoite(pedido)
        const esperados = new Map(escalados.map(e => [e.prestadorId, e.funcao as Funcao]))
        const noite: Noite = { id, casa: dela, data, esperados, lugarDe: new Map(), trabalharam: new Map() }
        noites.push(noite)
        marcar(somarDias(segunda, 1), '12:00', async () => {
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
        marcar(data, '16:00', () => viverNoite(noite))
      }
  }

  async function pagarNaTerca() {
    const arquivo = await escritorio.pagarAEquipe()
    const pix = pixDoArquivo(arquivo)
    if (!pix.length) return
    for (const { id, centavos } of pix) receber(id, centavos)
    const ditos = pix.map(() => '00')
    marcar(somarDias(hoje(), 1), '09:00', () => escritorio.lerRetorno(retornoDoBanco(arquivo, ditos)))
  }

  for (let semana = 0; semana < semanas; semana++)
    marcar(somarDias(COMECA, 7 * semana), '10:00', () => receberPedidos(somarDias(COMECA, 7 * semana)))
  for (let semana = 1; semana <= semanas + 1; semana++) {
    const terca = somarDias(COMECA, 7 * semana + 1)
    marcar(terca, '11:00', pagarNaTerca)
    marcar(somarDias(terca, 1), '15:00', async () => {
      for (const { id } of CASAS) await escritorio.cobrar(id, EMPRESA)
    })
  }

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
  const faturas = (await casa.ler<FaturaDeEvento>('eventos_faturas')).filter(({ status }) => status !== 'cancelada')
  for (const { id, casa: dela, data, trabalharam } of noites) {
    const nome = `${dela.nome} em ${data}`
    const deve = [...trabalharam.values()].reduce((soma, { funcao }) => soma + cobradoEm(dela, funcao), 0)
    const itens = faturas.flatMap(f => f.itens).filter(i => i.eventoId === id)
    conferir(
      'cobrança da casa',
      deve,
      itens.reduce((soma, i) => soma + i.totalCentavos, 0),
      nome,
    )
    const dentro = presencas.filter(p => p.eventoId === id).map(p => p.prestadorId)
    for (const quem of new Set([...dentro, ...trabalharam.keys()])) {
      const certa = dentro.includes(quem) === trabalharam.has(quem)
      balanco.anotar('quem esteve na casa', certa ? 'certas' : 'erradas', `${quem}, ${nome}`)
    }
  }
  const gaveta = (await casa.ler<ContaFinanceira>('contas_financeiras')).find(({ id }) => id === 'gaveta')
  conferir('caixa em dinheiro', naGaveta, gaveta?.saldo?.valorCentavos ?? 0, 'a gaveta')
}

simular({ nome: 'noites', comeca: COMECA, viver })
