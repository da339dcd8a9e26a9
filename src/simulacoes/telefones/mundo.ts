import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import type { RotaDeVisita } from '@/campo/visitar/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Posicao } from '@/data/mapa/posicao'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Ronda } from '@/rondas/tipos'
import type { Vida } from '../paraTestes'

/*
 * Uns postos que nunca fecham: de dia e de noite revezam-se dois vigilantes, em plantões de doze horas. Cada um bate o ponto no seu
 * telefone, e o do posto serve às rondas. Um supervisor passa por todos.
 */

export const VOLTAS = ['09:00', '15:00', '22:00', '03:00'] as const
const LIMITE_DO_CHECKLIST = '12:00'
const OBRIGACAO = 'Foto da fachada'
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
  /** De quem é, do primeiro dia em diante. */
  clientes: { id: string; desde: Dia }[]
  onde: Posicao
  pontos: { id: string; onde: Posicao }[]
}

export const clienteEm = ({ clientes }: PostoDaRua, dia: Dia): string =>
  (clientes.findLast(({ desde }) => desde <= dia) ?? clientes[0]!).id

export const trabalhaEm = ({ desde }: Vigilante, dia: Dia): boolean => diasEntre(desde, dia)! % 2 === 0

/** O plantão da noite é do dia em que começa. */
export const instante = (dia: Dia, hora: string): number => Date.parse(`${dia}T${hora}:00-03:00`)

const aoLado = ({ lat, lng }: Posicao, quantos: number): Posicao => ({ lat: lat + quantos * 0.001, lng })

function umPosto(i: number, desde: Dia): PostoDaRua {
  const id = `posto-${i}`
  const onde = { lat: -22.9 + i * 0.05, lng: -43.2 }
  const pontos = PONTOS.map((_, qual) => ({ id: `${id}-p${qual}`, onde: aoLado(onde, qual) }))
  return { id, nome: `Posto ${i}`, clientes: [{ id: `cliente-${i}`, desde }], onde, pontos }
}

const osDoPosto = ({ id: postoId }: PostoDaRua, comeca: Dia): Vigilante[] =>
  [false, true].flatMap(deNoite =>
    [0, 1].map(qual => {
      const id = `${postoId}-${deNoite ? 'noite' : 'dia'}-${qual}`
      return { id, nome: `Vigilante ${id}`, postoId, deNoite, desde: somarDias(comeca, qual) }
    }),
  )

/** No dia em que essa pessoa não vem, a volta é de quem está de turno. */
const comecaSozinha = ({ id, nome }: Vigilante): Ronda['inicioAutomatico'] => ({
  ativo: true,
  funcionarioId: id,
  funcionarioNome: nome,
})

/** A escala já está publicada. */
export async function montarMundo({ casa: { banco, gravar, raiz } }: Vida, comeca: Dia, quantos: number, dias: number) {
  const postos = Array.from({ length: quantos }, (_, i) => umPosto(i + 1, comeca))
  const vigilantes = postos.flatMap(posto => osDoPosto(posto, comeca))
  const supervisor = { id: 'supervisor-1', nome: 'Supervisor 1' }
  const admissao = somarDias(comeca, -400)
  await gravar('empresas/empresa', { razaoSocial: 'Alfa Vigilância Ltda' })
  for (const { id, nome } of [...vigilantes, supervisor])
    await gravar(`funcionarios/${id}`, {
      ...{ nome, empresaId: 'empresa', status: 'Ativo', vinculo: 'CLT', cargo: 'Vigilante' },
      ...{ admissao, pontoDesde: comeca },
    })
  for (const posto of postos) {
    const { id, nome, onde, pontos } = posto
    const clienteId = clienteEm(posto, comeca)
    await gravar(`clientes/${clienteId}`, { nome: `Cliente do ${nome}` })
    const registro: Omit<Posto, 'id'> = {
      ...{ nome, clienteId, uf: 'RJ', municipio: 'Rio de Janeiro', regimeEscala: 'escala' },
      geo: { ...onde, raioM: 100, bloquearFora: false },
    }
    await gravar(`postos/${id}`, registro)
    const ronda: Omit<Ronda, 'id'> = {
      ...{ nome: `Volta do ${nome}`, tipo: 'percurso', clienteId, postoId: id, visivelA: [id], status: 'Ativo' },
      // Nuns postos, a página aberta no telefone começa-as sozinha.
      ...(postos.indexOf(posto) % 2 === 1 && { inicioAutomatico: comecaSozinha(osDoPosto(posto, comeca)[0]!) }),
      ...{ funcionarioId: null, funcionarioNome: null, horarios: [...VOLTAS], duracaoMin: 60 },
      criadoEm: new Date(instante(comeca, '07:00')).toISOString(),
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
  const publicar = banco.lote()
  for (let dia = comeca; dia < somarDias(comeca, dias); dia = somarDias(dia, 1))
    for (const vigilante of vigilantes.filter(um => trabalhaEm(um, dia))) {
      const { id: funcionarioId, nome: funcionarioNome, postoId, deNoite } = vigilante
      const horario = deNoite ? '19:00–07:00' : '07:00–19:00'
      const turno: Omit<Turno, 'id'> = {
        ...{ funcionarioId, funcionarioNome, postoId, data: dia, horario, estado: 'publicado' },
        publicadoEm: new Date(instante(comeca, '00:00')).toISOString(),
      }
      publicar.gravar(`${raiz}/turnos/${postoId}_${dia}_${funcionarioId}`, turno)
    }
  await banco.escrever(publicar)
  const rota: Omit<RotaDeVisita, 'id'> = {
    ...{ nome: 'Todos os postos', supervisorId: supervisor.id, supervisorNome: supervisor.nome, status: 'Ativo' },
    ...{ data: comeca, diasSemana: [0, 1, 2, 3, 4, 5, 6], horaInicio: '10:00', permanenciaMinMin: 10 },
    ...{ obrigacoes: [OBRIGACAO], enviarRelatorioAoConcluir: false, checklistId: null, checklistNome: null },
    paradas: postos.map(({ id, nome, clientes: [cliente], onde }, i) => ({
      ...{
        postoId: id,
        postoNome: nome,
        clienteId: cliente!.id,
        clienteNome: `Cliente do ${nome}`,
        ...onde,
        raioM: 100,
        ordem: i,
      },
    })),
    ...{ clientesIds: postos.map(({ clientes: [cliente] }) => cliente!.id), postosIds: postos.map(({ id }) => id) },
  }
  await gravar('rotas_visitas/rota', rota)
  return { postos, vigilantes, supervisor }
}

export type Mundo = Awaited<ReturnType<typeof montarMundo>>
