import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Mesa, mudarComData } from '@/data/servidor/mesa'
import { PUBLIQUE_DE_NOVO, soVeioDaEscala, turnoPublicado } from '@/escalas/agenda/turno'
import { diaEmQueFoiEncerrada } from '@/escalas/jornada/lotacao'
import { comOsDiasFora } from '@/escalas/lotar/passadoHerdado'
import type { AlteracaoDaEscala, Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { temTurnoPorAcabar } from './turnoPorAcabar'

/** Uma transação sobre a saída de uma pessoa. Sem ator, é a rotina da manhã. */
export interface MesaDaSaida extends Mesa {
  funcionarioId: string
}

type Desligados = Rescisao['desligados']

export const NADA_DESLIGADO: Desligados = { escalas: [], biometria: [] }

async function lerEscalasERostos({ t, raiz, funcionarioId }: MesaDaSaida) {
  const dela = <T>(colecao: string) =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', funcionarioId]] })
  return { escalas: await dela<Lotacao>('escalas'), rostos: await dela<BiometriaFacial>('biometria') }
}

/** Sem ator, quem grava é a rotina da manhã. */
export const carimboDoServidor = (ator: Ator | undefined, porque: Partial<AlteracaoDaEscala>): AlteracaoDaEscala => ({
  porUid: ator?.uid ?? '',
  porNome: ator?.nome ?? 'Rotina da manhã',
  em: agoraEmISO(),
  ...porque,
})

/** O último dia dos turnos que estas lotações vão perder, se há algum depois de hoje. */
async function diaDoUltimoTurno({ t, raiz, funcionarioId }: MesaDaSaida, lotacoes: readonly Lotacao[]) {
  const turnos = await t.buscar<Turno>(`${raiz}/turnos`, {
    filtros: [
      ['funcionarioId', '==', funcionarioId],
      ['data', '>', hoje()],
    ],
  })
  const saem = turnos.filter(
    turno =>
      turnoPublicado(turno) && soVeioDaEscala(turno) && lotacoes.some(({ postoId }) => postoId === turno.postoId),
  )
  return saem
    .map(({ data }): Dia => data)
    .sort()
    .at(-1)
}

/** Devolve o que desligou agora, junto com o que já estava anotado. De quem sai hoje, o dia de hoje ainda é do posto. */
export async function tirarDaEscalaEDoRelogio(
  mesa: MesaDaSaida,
  anotados: Desligados,
  ultimoDia?: Dia,
): Promise<Desligados> {
  const { escalas, rostos } = await lerEscalasERostos(mesa)
  const ativas = escalas.filter(({ status }) => status === 'Ativo')
  const ativos = rostos.filter(({ ativo }) => ativo)
  const alteracaoDaEscala = carimboDoServidor(mesa.ator, {
    motivo: 'saída da empresa',
    ...(ultimoDia === hoje() && { encerradaEm: somarDias(ultimoDia, 1) }),
  })
  const publicadosAte = (await diaDoUltimoTurno(mesa, ativas)) ?? anotados.publicadosAte
  for (const escala of ativas) mudarComData(mesa, 'escalas', escala, { status: 'Inativo', alteracaoDaEscala })
  // Só o id: os números do rosto não passam pela trilha.
  for (const { id } of ativos) mudarComData(mesa, 'biometria', { id }, { ativo: false })
  const juntar = (ids: string[], novos: { id: string }[]) => [...new Set([...ids, ...novos.map(({ id }) => id)])]
  return {
    escalas: juntar(anotados.escalas, ativas),
    biometria: juntar(anotados.biometria, ativos),
    ...(publicadosAte && { publicadosAte }),
  }
}

export interface SaidaDoPosto {
  /** Falta-lhe o turno do último dia: fica no posto e no relógio, e tira-a de lá a rotina da manhã seguinte. */
  aConcluir: boolean
  desligados: Desligados
}

/** Toda saída da empresa passa por aqui, seja qual for o botão que a registra. O que ela muda na ficha é de quem chama. */
export async function concluirSaida(
  mesa: MesaDaSaida,
  ultimoDia: Dia,
  anotados: Desligados = NADA_DESLIGADO,
): Promise<SaidaDoPosto> {
  const aConcluir = await temTurnoPorAcabar(mesa, ultimoDia)
  return {
    aConcluir,
    desligados: aConcluir ? NADA_DESLIGADO : await tirarDaEscalaEDoRelogio(mesa, anotados, ultimoDia),
  }
}

interface VoltaDeQuemSaiu {
  /** Quem teve a contratação cancelada não tem nenhum. */
  ultimoDia?: Dia
  /** Sem ele, hoje. */
  voltaEm?: Dia
}

const periodo = (de: Dia, ate: Dia): Periodo | null => (de <= ate ? { de, ate } : null)

/**
 * Os dias em que a pessoa esteve fora: ninguém a esperava no posto, nem ela podia bater o ponto. A saída que se desfaz só a tirou de lá
 * no dia em que se registrou, ainda que diga um último dia de antes: até à véspera, `noRelogio`, podia continuar a trabalhar.
 */
function diasDepoisDaSaida({ ultimoDia, voltaEm }: VoltaDeQuemSaiu, desligadas: readonly Lotacao[]) {
  const saiu = ultimoDia ? [somarDias(ultimoDia, 1)] : []
  const registrada = voltaEm ? [] : desligadas.map(diaEmQueFoiEncerrada)
  const de = [...saiu, ...registrada].sort().at(-1)
  if (!de) return {}
  return {
    noRelogio: periodo(saiu[0] ?? de, somarDias(de, -1)),
    fora: periodo(de, somarDias(voltaEm ?? hoje(), -1)),
  }
}

/** Religa só o que foi anotado, e diz o que não pôde voltar. */
export async function devolverAEscalaEAoRelogio(
  mesa: MesaDaSaida,
  anotados: Desligados,
  volta: VoltaDeQuemSaiu = {},
): Promise<string[]> {
  const { escalas, rostos } = await lerEscalasERostos(mesa)
  const desligadas = escalas.filter(({ id }) => anotados.escalas.includes(id))
  const { noRelogio, fora } = diasDepoisDaSaida(volta, desligadas)
  const avisos = new Set<string>()
  if (noRelogio)
    avisos.add(
      `De ${diaBr(noRelogio.de)} a ${diaBr(noRelogio.ate)}, os dias de trabalho sem ponto contam como falta: abone os que a empresa deve.`,
    )
  if (fora)
    avisos.add(
      `De ${diaBr(fora.de)} até ontem a pessoa esteve fora da escala e do relógio, e os dias sem ponto não se descontam: lance as faltas que houve.`,
    )
  const emOutra = escalas.some(({ id, status }) => status === 'Ativo' && !anotados.escalas.includes(id))
  const alteracaoDaEscala = carimboDoServidor(mesa.ator, { desfazer: true })
  for (const id of anotados.escalas) {
    const escala = escalas.find(uma => uma.id === id)
    const posto = escala?.postoId ? await mesa.t.ler<Posto>(`${mesa.raiz}/postos/${escala.postoId}`) : undefined
    if (emOutra) avisos.add('A pessoa já tem outra lotação: a antiga não voltou.')
    else if (!escala || (posto !== undefined && !postoAtivo(posto)))
      avisos.add('A lotação de antes, ou o posto dela, não existe mais: escolha um posto pela ficha.')
    else {
      // A volta que se desfez, e se registrou de novo, não repete os dias.
      const encerradaEntre = escala.encerradaEntre?.filter(({ de }) => !fora || de < fora.de)
      mudarComData(mesa, 'escalas', escala, {
        status: 'Ativo',
        alteracaoDaEscala,
        ...(fora && comOsDiasFora({ ...escala, encerradaEntre }, escalas, fora)),
      })
      if ((anotados.publicadosAte ?? '') >= hoje()) avisos.add(PUBLIQUE_DE_NOVO)
    }
  }
  for (const id of anotados.biometria) {
    if (rostos.some(rosto => rosto.id === id)) mudarComData(mesa, 'biometria', { id }, { ativo: true })
    else avisos.add('O rosto foi apagado: cadastre-o de novo.')
  }
  return [...avisos]
}
