import type { abrirCasa } from '@/acontecimentos/paraTestes'
import { type Dia, diaDaSemana, diasEntre, type Mes, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { lancarFalta } from '@/escalas/agenda/dia/gravarNoDia'
import { criarLotacao, encerrarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { Lotacao } from '@/escalas/tipos'
import { cobrir } from '../escalaEPonto'
import { type Acordo, abertoEm, clienteNoMes, type PostoVivido } from './verdade'

/** Os da Lei 662, até ao fim da simulação: neles não se espera quem trabalha de segunda a sexta. */
const FERIADOS =
  '2026-11-02 2026-11-15 2026-11-20 2026-12-25 2027-01-01 2027-03-26 2027-04-21 2027-05-01 2027-09-07 2027-10-12 2027-11-02'

export const MODELOS = {
  '12x36': { escala: '12x36', entradas: ['07:00'], pessoas: 2 },
  '24 horas': { escala: '12x36', entradas: ['07:00', '19:00'], pessoas: 2 },
  comercial: { escala: '5x2', entradas: ['08:00'], pessoas: 1 },
} as const
export type Modelo = keyof typeof MODELOS

/** O primeiro dia que se vive. */
export const COMECA = '2026-11-01'

interface Guarda {
  id: string
  postoId: string
  entrada: string
  /** No 12x36, um dia em que trabalha. */
  base: Dia
  de: Dia
  ate: Dia | null
}

const saidaDe = (entrada: string) => ({ '07:00': '19:00', '19:00': '07:00', '08:00': '17:00' })[entrada]!
const jornadaDe = ({ entrada, base }: Pick<Guarda, 'entrada' | 'base'>) => ({
  ...{ horaEntrada: entrada, horaSaida: saidaDe(entrada), intervaloMin: 60 },
  ...(entrada === '08:00' ? { tipoJornada: '5x2', diasFolga: [0, 6] } : { tipoJornada: '12x36', diaBase: base }),
})

const linhasDe = (modelo: Modelo) =>
  MODELOS[modelo].entradas.map(entrada => ({
    ...{ funcao: 'Porteiro', quantidade: MODELOS[modelo].pessoas, escala: MODELOS[modelo].escala, horario: '' },
    ...{ horaInicio: entrada, horaFim: saidaDe(entrada) },
  }))

/** Os turnos que o cliente espera de um posto, num dia. */
const esperadosNoDia = ({ modelo }: PostoVivido, dia: Dia): readonly string[] =>
  modelo === 'comercial' && (diaDaSemana(dia) % 6 === 0 || FERIADOS.includes(dia)) ? [] : MODELOS[modelo].entradas

interface Rua {
  casa: Awaited<ReturnType<typeof abrirCasa>>
  sorte: Sorteio
  marcar: (dia: Dia, hora: string, fazer: () => Promise<unknown>) => void
}

/** Quem trabalha em cada posto medido, quem falta e quem fica no lugar dele. */
export function abrirRua({ casa, sorte, marcar }: Rua) {
  const { banco, raiz, gravar, ler, servidor } = casa
  const guardas: Guarda[] = []
  const reserva: string[] = []
  const ocupados = new Map<Dia, Set<string>>()
  let quantos = 0

  async function contratar(admissao = '2025-02-03'): Promise<string> {
    const id = `g${++quantos}`
    const ficha = {
      nome: `Porteiro ${quantos}`,
      empresaId: 'e',
      status: 'Ativo',
      cargo: 'Porteiro',
      salarioCentavos: 1900_00,
      dataNasc: '1990-01-01',
    }
    const ponto = { admissao, pontoDesde: COMECA > admissao ? COMECA : admissao, vinculo: 'CLT - Prazo Indeterminado' }
    await gravar(`funcionarios/${id}`, { ...ficha, ...ponto, almocoAutomatico: true })
    return id
  }

  async function abrirPosto(posto: PostoVivido, acordo: Acordo, de: Dia) {
    const { id, nome, modelo } = posto
    await gravar(`postos/${id}`, {
      nome,
      clienteId: clienteNoMes(acordo, de.slice(0, 7)),
      contratoId: acordo.id,
      status: 'Ativo',
      previstos: linhasDe(modelo),
      criadoEm: new Date(),
    })
    for (const entrada of MODELOS[modelo].entradas)
      for (let turma = 0; turma < MODELOS[modelo].pessoas; turma++) {
        const quem = await (de > COMECA ? contratar(de) : contratar())
        const guarda = { id: quem, postoId: id, entrada, base: somarDias(de, turma), de, ate: null }
        guardas.push(guarda)
        await gravar(`escalas/${guarda.id}`, {
          funcionarioId: guarda.id,
          postoId: id,
          status: 'Ativo',
          ...jornadaDe(guarda),
        })
      }
  }

  async function abrirReserva(pessoas: number, de: Dia) {
    for (let i = 0; i < pessoas; i++) {
      const id = await contratar()
      reserva.push(id)
      const jornada = jornadaDe({ entrada: '07:00', base: somarDias(de, i % 2) })
      await gravar(`escalas/${id}`, { funcionarioId: id, postoId: '', status: 'Ativo', ...jornada })
    }
  }

  const livre = (id: string, dia: Dia) => {
    const emVolta = [-1, 0, 1].flatMap(n => [...(ocupados.get(somarDias(dia, n)) ?? [])])
    return !emVolta.includes(id)
  }

  type Vaga = Pick<Guarda, 'postoId' | 'entrada'>

  const batidas: { id: string; dados: object }[] = []
  function bater(
    quem: string,
    dia: Dia,
    { postoId, entrada }: Vaga,
    { atraso = 0, soASaida = false, semAgenda = false } = {},
  ) {
    const de = Date.parse(`${dia}T${entrada}:00-03:00`) + (atraso + sorte.inteiro(-4, 4)) * 60_000
    const ate = Date.parse(`${saidaDe(entrada) < entrada ? somarDias(dia, 1) : dia}T${saidaDe(entrada)}:00-03:00`)
    const cobertura = { origem: 'relogio', postoId, dia, noLugarDeId: null, noLugarDeNome: null }
    const comum = { funcionarioId: quem, postoId, ...(semAgenda && { cobertura }) }
    for (const [tipo, ms] of Object.entries({ Entrada: de, Saída: ate + sorte.inteiro(0, 4) * 60_000 }))
      if (tipo === 'Saída' || !soASaida)
        batidas.push({ id: `${quem}-${dia}-${tipo}`, dados: { ...comum, tipo, data: new Date(ms).toISOString() } })
  }

  /** O que se passa num posto, num dia: quem vem, quem falta, e quem vai no lugar. */
  function viverOPosto(posto: PostoVivido, dia: Dia) {
    const mes = dia.slice(0, 7)
    const somar = (onde: Map<string, number>) => onde.set(mes, (onde.get(mes) ?? 0) + 1)
    for (const entrada of esperadosNoDia(posto, dia)) {
      const vaga = { postoId: posto.id, entrada }
      somar(posto.esperados)
      const daVez = guardas.find(
        um =>
          um.postoId === posto.id &&
          um.entrada === entrada &&
          um.de <= dia &&
          (!um.ate || dia <= um.ate) &&
          (posto.modelo === 'comercial' || diasEntre(um.base, dia)! % 2 === 0),
      )
      if (daVez && livre(daVez.id, dia) && sorte.chance(0.95)) {
        somar(posto.feitos)
        const como = sorte.inteiro(1, 100)
        bater(daVez.id, dia, vaga, { atraso: como < 2 ? sorte.inteiro(90, 150) : 0, soASaida: como === 50 })
        continue
      }
      const substituto = sorte.chance(0.7) && reserva.find(id => livre(id, dia))
      const avisou = !!daVez && sorte.chance(0.5)
      if (substituto) {
        somar(posto.feitos)
        ocupados.set(dia, (ocupados.get(dia) ?? new Set()).add(substituto))
        const naAgenda = sorte.chance(0.75)
        if (naAgenda)
          marcar(dia, '06:30', () =>
            cobrir(
              casa,
              substituto,
              { postoId: posto.id, dias: [dia], entrada, saida: saidaDe(entrada) },
              { noLugarDe: daVez?.id, motivo: daVez ? 'falta' : 'vaga' },
            ),
          )
        bater(substituto, dia, vaga, { semAgenda: !naAgenda })
      }
      if (avisou)
        marcar(dia, '06:20', async () => {
          const pessoa = { funcionarioId: daVez.id, nome: daVez.id } as Parameters<typeof lancarFalta>[1]
          const lugar = { postoId: posto.id, data: dia } as Parameters<typeof lancarFalta>[0]
          await lancarFalta(lugar, pessoa, {
            motivo: sorte.um(['falta', 'atestado']),
            observacao: '',
            precisaDeAprovacao: false,
          })
          await servidor.gatilhos.esperar()
        })
    }
  }

  async function tirarDoPosto(guarda: Guarda, ultimo: Dia) {
    guarda.ate = ultimo
    const escalas = await ler<Lotacao>('escalas')
    const aberta = escalas.find(um => um.funcionarioId === guarda.id && um.status === 'Ativo')!
    await encerrarLotacao(aberta, escalas, true, ultimo)
    await servidor.gatilhos.esperar()
  }

  return {
    ...{ abrirPosto, abrirReserva },

    /** "Fechado, com 2 pessoas na equipe", na lista dos postos: saem dele no dia em que fechou. */
    async esvaziar(postos: readonly PostoVivido[], ultimo: Dia) {
      for (const guarda of guardas)
        if (!guarda.ate && postos.some(({ id }) => id === guarda.postoId)) await tirarDoPosto(guarda, ultimo)
    },

    viver(acordos: readonly Acordo[], dia: Dia) {
      for (const { postos, medido, de, ate } of acordos)
        if (medido && de <= dia && (!ate || dia <= ate))
          for (const posto of postos) if (abertoEm(posto, dia)) viverOPosto(posto, dia)
    },

    /** Quem custou a cada cliente neste mês: o de quem saiu do posto ainda é todo dele, até ao fim. */
    quemEsteve: (acordos: readonly Acordo[], mes: Mes) =>
      guardas.flatMap(({ id: quem, postoId, de, ate }) => {
        const acordo = acordos.find(({ postos }) => postos.some(posto => posto.id === postoId))!
        return de > `${mes}-31` || (ate && ate < `${mes}-01`) ? [] : { acordo, quem }
      }),

    /** As batidas chegam à noite. */
    async chegarem() {
      const lote = banco.lote()
      for (const { id, dados } of batidas.splice(0)) lote.gravar(`${raiz}/pontos/${id}`, dados)
      await banco.escrever(lote)
      await servidor.gatilhos.esperar()
    },

    /** Um porteiro sai do posto, e o lugar fica vago uns dias até entrar outro. */
    async trocar(posto: PostoVivido, ultimo: Dia, entra: Dia) {
      const sai = guardas.find(um => um.postoId === posto.id && !um.ate)
      if (!sai) return
      await tirarDoPosto(sai, ultimo)
      marcar(entra, '05:30', async () => {
        const novo = { ...sai, id: await contratar(entra), de: entra, ate: null }
        guardas.push(novo)
        await criarLotacao({ funcionarioId: novo.id, postoId: posto.id, status: 'Ativo', ...jornadaDe(novo) }, [])
        await servidor.gatilhos.esperar()
      })
    },
  }
}
