import { esperar } from '@nuvem/cliente/tarefas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { enviarFotosPendentes } from '@/data/fotos/filaDeFotos'
import { conforme, MUNDO } from './mundos'
import { simular, type Vida } from './paraTestes'
import { ligarTelefones, Telefone, trocarASenha } from './telefones/aparelho'
import { conferir, type Verdade } from './telefones/conferir'
import { abrirEscritorio } from './telefones/escritorio'
import { instante, montarMundo, type PostoDaRua, trabalhaEm, type Vigilante, VOLTAS } from './telefones/mundo'
import {
  baterPonto,
  comecarVolta,
  contarAlteracao,
  deixarComecar,
  mostraAVolta,
  passarNoPonto,
  preencherChecklist,
  RotaNoTelefone,
} from './telefones/rua'

/*
 * Os telefones de quem está na rua: o sinal vai e vem, a bateria acaba, o relógio está errado, há dois no mesmo posto, e o escritório muda
 * o plano entretanto. A verdade é o que cada um fez, e a que horas.
 */

const COMECA = '2026-09-07'
/** O telefone de cada um liga-se na véspera. */
const PRIMEIRO_DIA = somarDias(COMECA, 1)
const MINUTO = 60_000

const DIFICIL = MUNDO === 'dificil'

async function viver(vida: Vida) {
  const { casa, sorte, inteira, balanco } = vida
  const dias = inteira ? 7 : 2
  const mundo = await montarMundo(vida, PRIMEIRO_DIA, inteira ? 6 : 2, dias)
  const { postos, vigilantes, supervisor } = mundo
  ligarTelefones()
  const escritorio = abrirEscritorio(vida, mundo)
  const erroDoRelogio = () => {
    if (!sorte.chance(conforme(0.3, 0.6))) return 0
    return (DIFICIL ? sorte.um([-60, 60]) : sorte.inteiro(-600, 600)) * MINUTO
  }

  /** Os de cada pessoa, ou de cada posto: o primeiro é o que quase sempre se usa. */
  const telefones = new Map<string, Telefone[]>()
  const entregar = async (id: string, perfil: Parameters<typeof Telefone.abrir>[1], quantos: number) => {
    const primeiro = await Telefone.abrir(vida, perfil, erroDoRelogio())
    const outros = quantos > 1 ? [await Telefone.abrir(vida, perfil, erroDoRelogio(), primeiro)] : []
    telefones.set(id, [primeiro, ...outros])
  }
  for (const { id, nome } of vigilantes) await entregar(id, { nome, role: 'Colaborador', funcionarioId: id }, 1)
  for (const { id, nome } of postos) await entregar(id, { nome, role: 'Colaborador', postoId: id }, 2)
  await entregar(supervisor.id, { nome: supervisor.nome, role: 'Colaborador', funcionarioId: supervisor.id }, 2)
  const todos = [...telefones.values()].flat()

  const agenda: { em: number; fazer: () => Promise<unknown> }[] = []
  const marcar = (em: number, fazer: () => Promise<unknown>) => {
    const lugar = agenda.findIndex(um => um.em > em)
    agenda.splice(lugar < 0 ? agenda.length : lugar, 0, { em, fazer })
  }
  const daqui = (minutos: number, fazer: () => Promise<unknown>) => marcar(Date.now() + minutos * MINUTO, fazer)
  const perto = (dia: Dia, hora: string, de: number, ate: number) =>
    instante(dia, hora) + sorte.inteiro(de, ate) * MINUTO

  const verdade: Verdade = { batidas: [], voltas: [], alteracoes: [], checklists: [], visitas: [] }
  /** O que a tela recusou a quem fazia o que devia. */
  const ouvir = (oQue: string, frase: string): boolean => {
    const agora = `${diaNoFuso(Date.now())} ${horaDoInstante(Date.now())}`
    balanco.anotar('gestos', frase ? 'acusacoes' : 'certas', `${agora}, ${oQue}: ${frase}`)
    return !frase
  }

  /** Às vezes a bateria acaba a meio: quem não viu o fim do que fazia vê o que ficou feito, e se for preciso faz outra vez. */
  async function comEle<T>(telefone: Telefone, gesto: () => Promise<T>): Promise<T> {
    if (inteira && sorte.chance(0.05)) {
      telefone.fazer(gesto).catch(() => {})
      await esperar(sorte.inteiro(0, 30))
      await telefone.ficarSemBateria()
    }
    return telefone.fazer(gesto)
  }

  const bater = (quem: Vigilante, tipo: 'Entrada' | 'Saída', dia: Dia, em: number) =>
    marcar(em, async () => {
      const [telefone] = telefones.get(quem.id)!
      const agora = Date.now()
      // No mundo difícil há um telefone para três: o do primeiro do posto serve também aos dois da noite.
      const [dono, , ...daNoite] = vigilantes.filter(um => um.postoId === quem.postoId)
      const deTres = DIFICIL && daNoite.includes(quem)
      const colega = telefones.get(deTres ? dono!.id : sorte.um(vigilantes).id)![0]!
      // Quem ficou sem bateria pede o telefone a um colega.
      const emprestado = colega !== telefone && colega.comSinal && (deTres || sorte.chance(0.1))
      let frase = emprestado
        ? await colega.emprestar(telefone!, dele => baterPonto(dele, quem, tipo))
        : await comEle(telefone!, () => baterPonto(telefone!, quem, tipo))
      if (/Ajuste a data e a hora/.test(frase)) {
        telefone!.acertarAHora()
        frase = await telefone!.fazer(() => baterPonto(telefone!, quem, tipo))
      }
      if (/já foi registrada|turno completo/.test(frase) || ouvir(`${tipo} de ${quem.id}`, frase))
        verdade.batidas.push({ quem: quem.id, tipo, em: agora, dia })
    })

  function darVolta(posto: PostoDaRua, quem: Vigilante, dia: Dia, hora: string) {
    const [primeiro, segundo] = telefones.get(posto.id)! as [Telefone, Telefone]
    marcar(perto(dia, hora, -5, 10), async () => {
      const em = Date.now()
      for (const telefone of [segundo, primeiro]) await telefone.fazer(() => deixarComecar(telefone, posto))
      const volta = await comEle(primeiro, () => comecarVolta(primeiro, posto, quem))
      if (typeof volta === 'string') return void ouvir(`volta das ${hora} no ${posto.id}`, volta)
      // Só o outro telefone do posto sabe o que ainda não mandou.
      const porChegar = [primeiro, segundo].some(({ comSinal, porEnviar }) => !comSinal || porEnviar)
      for (const pergunta of volta.perguntas)
        balanco.anotar('perguntas', porChegar ? 'abertas' : 'acusacoes', `${dia} às ${hora}, ${posto.id}: ${pergunta}`)
      const pontos = new Map<string, number>()
      verdade.voltas.push({ id: volta.id, postoId: posto.id, dia, hora, quem: quem.id, em, pontos })
      for (const [i, ponto] of volta.pontos.entries())
        daqui((i + 1) * 5, async () => {
          const troca = sorte.chance(0.2) && (await segundo.fazer(() => mostraAVolta(segundo, posto, volta.id)))
          const telefone = troca ? segundo : primeiro
          telefone.onde = ponto
          const passou = Date.now()
          const frase = await comEle(telefone, () => passarNoPonto(telefone, posto, volta.id, ponto.id))
          if (ouvir(`${ponto.nome} do ${posto.id}, volta das ${hora}`, frase)) pontos.set(ponto.id, passou)
          if (i || !sorte.chance(0.2)) return
          const descricao = `${posto.nome}, ${dia}, volta das ${hora}`
          await telefone.fazer(() => contarAlteracao(telefone, posto, volta.id, descricao))
          verdade.alteracoes.push({ descricao, em: passou })
        })
    })
  }

  function visitar(dia: Dia) {
    const [primeiro, segundo] = telefones.get(supervisor.id)! as [Telefone, Telefone]
    marcar(perto(dia, '09:30', 0, 40), async () => {
      const comecada = await comEle(primeiro, () => RotaNoTelefone.comecar(primeiro))
      if (typeof comecada === 'string') return void ouvir('começar a rota', comecada)
      const { id: rota } = comecada
      let naMao = primeiro
      /** Só troca de telefone quem vê no outro o que acabou de fazer neste. */
      const noTelefone = async () => {
        if (primeiro.comSinal && segundo.comSinal) naMao = sorte.chance(0.15) ? segundo : primeiro
        return naMao.fazer(() => RotaNoTelefone.continuar(naMao, rota))
      }
      const visitados = new Set<string>()
      const irAoProximo = async () => {
        const nele = await noTelefone()
        const ondeVai = await nele?.telefone.fazer(() => nele.proximo(visitados))
        if (!ondeVai) return
        visitados.add(ondeVai.postoId)
        const { postoId, lat, lng } = ondeVai
        const visita = { rota, dia, postoId, chegou: 0, saiu: 0 }
        const passo = (
          minutos: number,
          oQue: string,
          fazer: (nele: RotaNoTelefone, agora: number) => Promise<string>,
        ) =>
          daqui(minutos, async () => {
            const nele = await noTelefone()
            if (!nele) return void ouvir(`${oQue} no ${postoId}`, 'A rota sumiu do telefone.')
            const agora = Date.now()
            ouvir(`${oQue} no ${postoId}`, await comEle(nele.telefone, () => fazer(nele, agora)))
          })
        passo(20, 'chegar', (nele, agora) => {
          nele.telefone.onde = { lat, lng }
          visita.chegou = agora
          return nele.chegar(postoId)
        })
        passo(23, 'fotografar', nele => nele.fotografar(postoId))
        passo(26, 'responder', nele => nele.responder(postoId))
        passo(29, 'resumir', nele => nele.resumir(postoId))
        passo(32, 'assinar', nele => nele.assinar(postoId))
        passo(34, 'seguir', nele => nele.seguir())
        passo(35, 'sair', (nele, agora) => {
          nele.telefone.onde = { lat: lat + 0.02, lng }
          visita.saiu = agora
          return nele.seguir()
        })
        daqui(36, irAoProximo)
        verdade.visitas.push(visita)
      }
      await irAoProximo()
    })
  }

  function sinalEBateria(telefone: Telefone, dia: Dia) {
    if (sorte.chance(0.5)) {
      const some = perto(dia, '00:00', 0, 1439)
      marcar(some, () => telefone.perderSinal())
      const doisDias = DIFICIL && sorte.chance(0.4)
      const semSinal = doisDias ? 2880 : sorte.inteiro(20, sorte.chance(0.2) ? 3000 : 600)
      marcar(some + semSinal * MINUTO, async () => {
        await telefone.acharSinal()
        await telefone.fazer(enviarFotosPendentes)
      })
    }
    if (sorte.chance(0.3)) marcar(perto(dia, '00:00', 0, 1439), () => telefone.ficarSemBateria(sorte.chance(0.4)))
    if (sorte.chance(0.05)) marcar(perto(dia, '00:00', 0, 1439), () => trocarASenha(vida, telefone.uid, todos))
  }

  for (let dia = PRIMEIRO_DIA, i = 0; i < dias; dia = somarDias(dia, 1), i++) {
    for (const posto of postos) {
      const [deDia, deNoite] = [false, true].map(
        noite => vigilantes.find(v => v.postoId === posto.id && v.deNoite === noite && trabalhaEm(v, dia))!,
      ) as [Vigilante, Vigilante]
      const amanha = somarDias(dia, 1)
      bater(deDia, 'Entrada', dia, perto(dia, '07:00', -5, 4))
      bater(deDia, 'Saída', dia, perto(dia, '19:00', 0, 5))
      bater(deNoite, 'Entrada', dia, perto(dia, '19:00', -5, 4))
      bater(deNoite, 'Saída', dia, perto(amanha, '07:00', 0, 5))
      for (const hora of VOLTAS)
        darVolta(posto, hora > '07:00' && hora < '19:00' ? deDia : deNoite, hora < '07:00' ? amanha : dia, hora)
      marcar(perto(dia, '08:00', 0, 120), async () => {
        const [telefone] = telefones.get(deDia.id)!
        const em = Date.now()
        const feito = await comEle(telefone!, () => preencherChecklist(telefone!, posto))
        if (typeof feito === 'string') ouvir(`checklist no ${posto.id}`, feito)
        else verdade.checklists.push({ id: feito.id, postoId: posto.id, dia, em })
      })
      if (sorte.chance(0.3)) marcar(perto(dia, '08:00', 0, 600), () => escritorio.mudarOsPontos(posto))
      if (sorte.chance(0.15)) marcar(perto(dia, '09:00', 0, 540), () => escritorio.passarDeCliente(posto))
    }
    visitar(dia)
    // O que se tira da rota com ela a meio fica por visitar: tira-se antes.
    if (sorte.chance(0.5)) marcar(perto(dia, '08:00', 0, 60), () => escritorio.mudarARota('tirar'))
    if (sorte.chance(0.5)) marcar(perto(dia, '09:30', 0, 120), () => escritorio.mudarARota('juntar'))
    for (const telefone of todos) sinalEBateria(telefone, dia)
  }

  /** As do servidor correm também depois do último dia: há telefones que só então acham sinal. */
  const rotinas = async () => {
    for (const rotina of ['alarmeDeFalta', 'encerrarRondas']) await casa.rotina(rotina)
    if (agenda.length) daqui(180, rotinas)
  }
  marcar(instante(PRIMEIRO_DIA, '00:00'), rotinas)

  while (agenda.length) {
    const { em, fazer } = agenda.shift()!
    if (em > Date.now()) casa.em(diaNoFuso(em), horaDoInstante(em))
    await fazer()
  }
  for (const telefone of todos) {
    await telefone.acharSinal()
    await telefone.fazer(enviarFotosPendentes)
    const { nome } = telefone.ator
    balanco.anotar('telefones', telefone.porEnviar ? 'erradas' : 'certas', `${nome}: ${telefone.porEnviar} por enviar`)
    for (const { erro, escritas } of telefone.recusas)
      balanco.anotar('telefones', 'acusacoes', `${nome}: ${escritas[0]?.caminho}: ${erro.message}`)
  }
  await casa.servidor.gatilhos.esperar()
  await rotinas()
  await conferir(vida, mundo, verdade)
}

simular({ nome: 'telefones', comeca: COMECA, viver, mundos: ['dificil'] })
