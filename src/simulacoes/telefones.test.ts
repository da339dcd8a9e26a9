import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { enviarFotosPendentes } from '@/data/fotos/filaDeFotos'
import { simular, type Vida } from './paraTestes'
import { ligarTelefones, Telefone } from './telefones/aparelho'
import { conferir, type Verdade } from './telefones/conferir'
import { instante, montarMundo, type PostoDaRua, trabalhaEm, type Vigilante, VOLTAS } from './telefones/mundo'
import { baterPonto, comecarVolta, estrear, passarNoPonto, preencherChecklist, RotaNoTelefone } from './telefones/rua'

/*
 * Os telefones de quem está na rua: o sinal vai e vem, a bateria acaba, o relógio está errado. A verdade é o que cada um fez, e a que
 * horas.
 */

const COMECA = '2026-09-07'
/** O telefone de cada um liga-se na véspera. */
const PRIMEIRO_DIA = somarDias(COMECA, 1)
const MINUTO = 60_000

async function viver(vida: Vida) {
  const { casa, sorte, inteira, balanco } = vida
  const { servidor } = casa
  const dias = inteira ? 30 : 5
  const mundo = await montarMundo(vida, PRIMEIRO_DIA, inteira ? 6 : 2)
  ligarTelefones()
  const erroDoRelogio = () => (sorte.chance(0.3) ? sorte.inteiro(-600, 600) * MINUTO : 0)
  const telefones = new Map<string, Telefone>()
  for (const { id, nome } of [...mundo.vigilantes, mundo.supervisor])
    telefones.set(id, await Telefone.abrir(vida, { nome, role: 'Colaborador', funcionarioId: id }, erroDoRelogio()))
  for (const { id, nome } of mundo.postos)
    telefones.set(id, await Telefone.abrir(vida, { nome, role: 'Colaborador', postoId: id }, erroDoRelogio()))

  for (const telefone of telefones.values()) await telefone.fazer(() => estrear(telefone))

  const agenda: { em: number; fazer: () => Promise<unknown> }[] = []
  const marcar = (em: number, fazer: () => Promise<unknown>) => {
    const lugar = agenda.findIndex(um => um.em > em)
    agenda.splice(lugar < 0 ? agenda.length : lugar, 0, { em, fazer })
  }
  const perto = (dia: Dia, hora: string, de: number, ate: number) =>
    instante(dia, hora) + sorte.inteiro(de, ate) * MINUTO

  const verdade: Verdade = { batidas: [], voltas: [], checklists: [], visitas: [] }
  /** O que a tela recusou a quem fazia o que devia. */
  const ouvir = (oQue: string, frase: string): boolean => {
    balanco.anotar(
      'gestos',
      frase ? 'acusacoes' : 'certas',
      `${oQue}, ${diaNoFuso(Date.now())} ${horaDoInstante(Date.now())}: ${frase}`,
    )
    return !frase
  }

  const bater = (quem: Vigilante, tipo: 'Entrada' | 'Saída', dia: Dia, em: number) =>
    marcar(em, async () => {
      const telefone = telefones.get(quem.id)!
      const agora = Date.now()
      if (ouvir(`${tipo} de ${quem.id}`, await telefone.fazer(() => baterPonto(telefone, quem, tipo))))
        verdade.batidas.push({ quem: quem.id, tipo, em: agora, dia })
    })

  function darVolta(posto: PostoDaRua, quem: Vigilante, dia: Dia, hora: string) {
    const telefone = telefones.get(posto.id)!
    const em = perto(dia, hora, -5, 10)
    marcar(em, async () => {
      const agora = Date.now()
      const volta = await telefone.fazer(() => comecarVolta(telefone, posto, quem))
      if (
        !ouvir(`volta das ${hora} no ${posto.id}`, typeof volta === 'string' ? volta : '') ||
        typeof volta === 'string'
      )
        return
      const pontos = new Map<string, number>()
      verdade.voltas.push({ id: volta.id, postoId: posto.id, dia, hora, quem: quem.id, em: agora, pontos })
      for (const [i, ponto] of posto.pontos.entries())
        marcar(em + (i + 1) * 5 * MINUTO, async () => {
          telefone.onde = ponto.onde
          const passou = Date.now()
          if (
            ouvir(`${ponto.id}, volta das ${hora}`, await telefone.fazer(() => passarNoPonto(telefone, posto, volta)))
          )
            pontos.set(ponto.id, passou)
        })
    })
  }

  function visitar(dia: Dia) {
    const telefone = telefones.get(mundo.supervisor.id)!
    let em = perto(dia, '09:30', 0, 40)
    marcar(em, async () => {
      const rota = await telefone.fazer(() => RotaNoTelefone.comecar(telefone))
      if (!ouvir('começar a rota', typeof rota === 'string' ? rota : '') || typeof rota === 'string') return
      for (const { id, onde } of mundo.postos) {
        const passo = (minutos: number, oQue: string, fazer: () => Promise<string>) => {
          em += minutos * MINUTO
          marcar(em, async () => void ouvir(`${oQue} no ${id}`, await telefone.fazer(fazer)))
          return em
        }
        const chegou = passo(20, 'chegar', () => {
          telefone.onde = onde
          return rota.chegar(id)
        })
        passo(3, 'fotografar', () => rota.fotografar(id))
        passo(3, 'responder', () => rota.responder(id))
        passo(3, 'resumir', () => rota.resumir(id))
        passo(3, 'assinar', () => rota.assinar(id))
        passo(2, 'seguir', () => rota.seguir())
        const saiu = passo(1, 'sair', () => {
          telefone.onde = { lat: onde.lat + 0.02, lng: onde.lng }
          return rota.seguir()
        })
        verdade.visitas.push({ rota: rota.id, dia, postoId: id, chegou, saiu })
      }
    })
  }

  for (let dia = PRIMEIRO_DIA, i = 0; i < dias; dia = somarDias(dia, 1), i++) {
    for (const posto of mundo.postos) {
      const [deDia, deNoite] = [false, true].map(
        noite => mundo.vigilantes.find(v => v.postoId === posto.id && v.deNoite === noite && trabalhaEm(v, dia))!,
      ) as [Vigilante, Vigilante]
      bater(deDia, 'Entrada', dia, perto(dia, '07:00', -5, 4))
      bater(deDia, 'Saída', dia, perto(dia, '19:00', 0, 5))
      bater(deNoite, 'Entrada', dia, perto(dia, '19:00', -5, 4))
      bater(deNoite, 'Saída', dia, perto(somarDias(dia, 1), '07:00', 0, 5))
      for (const hora of VOLTAS) {
        const noDia = hora < '07:00' ? somarDias(dia, 1) : dia
        darVolta(posto, hora > '07:00' && hora < '19:00' ? deDia : deNoite, noDia, hora)
      }
      marcar(perto(dia, '08:00', 0, 120), async () => {
        const [telefone, agora] = [telefones.get(deDia.id)!, Date.now()]
        const feito = await telefone.fazer(() => preencherChecklist(telefone, posto))
        if (ouvir(`checklist no ${posto.id}`, typeof feito === 'string' ? feito : '') && typeof feito !== 'string')
          verdade.checklists.push({ id: feito.id, postoId: posto.id, dia, em: agora })
      })
    }
    visitar(dia)
    for (const telefone of telefones.values()) {
      if (sorte.chance(0.5)) {
        const some = perto(dia, '00:00', 0, 1439)
        marcar(some, () => telefone.perderSinal())
        marcar(some + sorte.inteiro(20, sorte.chance(0.2) ? 3000 : 600) * MINUTO, async () => {
          await telefone.acharSinal()
          await telefone.fazer(enviarFotosPendentes)
        })
      }
      if (sorte.chance(0.3)) marcar(perto(dia, '00:00', 0, 1439), () => telefone.ficarSemBateria())
    }
    for (let hora = 0; hora < 24; hora++)
      marcar(instante(dia, '00:00') + hora * 60 * MINUTO, async () => {
        for (const rotina of ['alarmeDeFalta', 'encerrarRondas']) await casa.rotina(rotina)
      })
  }

  while (agenda.length) {
    const { em, fazer } = agenda.shift()!
    if (em > Date.now()) casa.em(diaNoFuso(em), horaDoInstante(em))
    await fazer()
  }
  for (const telefone of telefones.values()) {
    await telefone.acharSinal()
    await telefone.fazer(enviarFotosPendentes)
    balanco.anotar(
      'telefones',
      telefone.porEnviar ? 'erradas' : 'certas',
      `${telefone.ator.nome}: ${telefone.porEnviar}`,
    )
    for (const { erro, escritas } of telefone.recusas)
      balanco.anotar('telefones', 'acusacoes', `${telefone.ator.nome}: ${escritas[0]?.caminho}: ${erro.message}`)
  }
  await servidor.gatilhos.esperar()
  await conferir(vida, mundo, verdade)
}

simular({ nome: 'telefones', comeca: COMECA, viver })
