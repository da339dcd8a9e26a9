import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import type { RotaDeVisita } from '@/campo/visitar/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Posicao } from '@/data/mapa/posicao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Ronda } from '@/rondas/tipos'
import type { Vida } from '../paraTestes'

/*
 * Uns postos que nunca fecham: de dia e de noite revezam-se dois vigilantes, em plantões de doze horas. Cada um bate o ponto no seu
 * telefone, e o do posto serve às rondas. Um supervisor passa por todos.
 */

export const VOLTAS = ['09:00', '15:00', '22:00', '03:00'] as const
export const LIMITE_DO_CHECKLIST = '12:00'
export const OBRIGACAO = 'Foto da fachada'
const PONTOS = ['Portão', 'Muro', 'Subsolo']
/** Neste ponto pede-se uma foto. */
const COM_FOTO = 'Muro'

export interface Vigilante {
  id: string
  nome: string
  postoId: string
  deNoite: boolean
  /** O primeiro plantão. */
  desde: Dia
}

export interface PostoDaRua {
  id: string
  nome: string
  clienteId: string
  onde: Posicao
  pontos: { id: string; onde: Posicao }[]
}

export const trabalhaEm = ({ desde }: Vigilante, dia: Dia): boolean => diasEntre(desde, dia)! % 2 === 0

/** O plantão da noite é do dia em que começa. */
export const instante = (dia: Dia, hora: string): number => Date.parse(`${dia}T${hora}:00-03:00`)

const aoLado = ({ lat, lng }: Posicao, quantos: number): Posicao => ({ lat: lat + quantos * 0.001, lng })

function umPosto(i: number): PostoDaRua {
  const id = `posto-${i}`
  const onde = { lat: -22.9 + i * 0.05, lng: -43.2 }
  const pontos = PONTOS.map((_, qual) => ({ id: `${id}-p${qual}`, onde: aoLado(onde, qual) }))
  return { id, nome: `Posto ${i}`, clienteId: `cliente-${i}`, onde, pontos }
}

const osDoPosto = ({ id: postoId }: PostoDaRua, comeca: Dia): Vigilante[] =>
  [false, true].flatMap(deNoite =>
    [0, 1].map(qual => {
      const id = `${postoId}-${deNoite ? 'noite' : 'dia'}-${qual}`
      return { id, nome: `Vigilante ${id}`, postoId, deNoite, desde: somarDias(comeca, qual) }
    }),
  )

export async function montarMundo({ casa: { gravar } }: Vida, comeca: Dia, quantos: number) {
  const postos = Array.from({ length: quantos }, (_, i) => umPosto(i + 1))
  const vigilantes = postos.flatMap(posto => osDoPosto(posto, comeca))
  const supervisor = { id: 'supervisor-1', nome: 'Supervisor 1' }
  const admissao = somarDias(comeca, -400)
  await gravar('empresas/empresa', { razaoSocial: 'Alfa Vigilância Ltda' })
  for (const { id, nome } of [...vigilantes, supervisor])
    await gravar(`funcionarios/${id}`, {
      ...{ nome, empresaId: 'empresa', status: 'Ativo', vinculo: 'CLT', cargo: 'Vigilante' },
      ...{ admissao, pontoDesde: comeca },
    })
  for (const { id, nome, clienteId, onde, pontos } of postos) {
    await gravar(`clientes/${clienteId}`, { nome: `Cliente do ${nome}` })
    const posto: Omit<Posto, 'id'> = {
      ...{ nome, clienteId, uf: 'RJ', municipio: 'Rio de Janeiro' },
      geo: { ...onde, raioM: 100, bloquearFora: false },
    }
    await gravar(`postos/${id}`, posto)
    const ronda: Omit<Ronda, 'id'> = {
      ...{ nome: `Volta do ${nome}`, tipo: 'percurso', clienteId, postoId: id, visivelA: [id], status: 'Ativo' },
      ...{ funcionarioId: null, funcionarioNome: null, horarios: [...VOLTAS], duracaoMin: 60 },
      checkpoints: pontos.map((ponto, i) => ({
        ...{ id: ponto.id, nome: PONTOS[i]!, ...ponto.onde, raioM: 30, ordem: i + 1 },
        fotoObrigatoria: PONTOS[i] === COM_FOTO,
      })),
    }
    await gravar(`rondas/ronda-${id}`, ronda)
    const modelo: Omit<ModeloChecklist, 'id'> = {
      ...{ nome: `Abertura do ${nome}`, clienteId, postoId: id, postoNome: nome, horaLimite: LIMITE_DO_CHECKLIST },
      itens: [{ id: 'luz', nome: 'Iluminação', tipo: 'conforme', foto: 'opcional' }],
    }
    await gravar(`checklists/checklist-${id}`, modelo)
  }
  for (const { id, nome, postoId, deNoite, desde } of vigilantes) {
    const [horaEntrada, horaSaida] = deNoite ? ['19:00', '07:00'] : ['07:00', '19:00']
    const lotacao: Omit<Lotacao, 'id'> = {
      ...{ funcionarioId: id, funcionarioNome: nome, postoId, status: 'Ativo' },
      ...{ tipoJornada: '12x36', horaEntrada, horaSaida, intervaloMin: 0, diaBase: desde },
    }
    await gravar(`escalas/${id}`, lotacao)
  }
  const rota: Omit<RotaDeVisita, 'id'> = {
    ...{ nome: 'Todos os postos', supervisorId: supervisor.id, supervisorNome: supervisor.nome, status: 'Ativo' },
    ...{ data: comeca, diasSemana: [0, 1, 2, 3, 4, 5, 6], horaInicio: '10:00', permanenciaMinMin: 10 },
    ...{ obrigacoes: [OBRIGACAO], enviarRelatorioAoConcluir: false, checklistId: null, checklistNome: null },
    paradas: postos.map(({ id, nome, clienteId, onde }, i) => ({
      ...{ postoId: id, postoNome: nome, clienteId, clienteNome: `Cliente do ${nome}`, ...onde, raioM: 100, ordem: i },
    })),
    ...{ clientesIds: postos.map(({ clienteId }) => clienteId), postosIds: postos.map(({ id }) => id) },
  }
  await gravar('rotas_visitas/rota', rota)
  return { postos, vigilantes, supervisor }
}

export type Mundo = Awaited<ReturnType<typeof montarMundo>>
