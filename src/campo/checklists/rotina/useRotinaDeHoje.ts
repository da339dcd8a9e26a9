import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import { useDiasDaEscala } from '@/escalas/valendo/useDiasDaEscala'
import { useAuth } from '@/sessao/contexto'
import type { ModeloChecklist } from '../checklistMotor'
import { type ItemDaRotina, rotinaDosChecklists } from '../rotinaDosChecklists'
import { rotinaDaPessoa } from './rotinaDaPessoa'

export interface ParaFazerHoje extends ItemDaRotina {
  modelo: ModeloChecklist
  /** Hoje não se espera ninguém no lugar dele: quem lá está pode fazê-lo. */
  semServico: boolean
}

const FEITOS: readonly string[] = ['no-prazo', 'com-atraso', 'feito']
export const jaFoiFeito = ({ situacao }: ItemDaRotina): boolean => FEITOS.includes(situacao)

/** Onde a pessoa trabalha hoje, ou acaba o turno de ontem à noite: também por cobertura, ou num posto que não é o dela. */
const postosDaEscala = (dias: readonly DiaDaEscala[], agora: number): string[] =>
  dias
    .flatMap(dia => [dia, ...(dia.outros ?? [])])
    .filter(({ dia, viraODia, saida }) => dia === diaNoFuso(agora) || (viraODia && horaDoInstante(agora) < saida!))
    .map(({ postoId }) => postoId)

/** Os checklists de hoje desta pessoa, com a situação de cada um agora. */
export function useRotinaDeHoje() {
  const { ator, profile } = useAuth()
  const agora = useAgora()
  const dia = useHoje()
  const { data: modelos, carregando, erro } = useCollection('checklists')
  const dosFeitos = useCollection('checklists_execucoes', onde('data', '==', dia))
  const feitos = dosFeitos.data
  // Só as próprias: é assim que o guarda sabe em que posto está.
  const ehColaborador = ator?.role === 'Colaborador'
  const dasLotacoes = useCollection(ehColaborador ? 'escalas' : semColecao)
  const lotacoes = dasLotacoes.data
  const ficha = (ehColaborador && profile?.funcionarioId) || ''
  const { dias, semFicha, erro: semEscala } = useDiasDaEscala(ficha, somarDias(dia, -1), 2)
  const lendoAEscala = !!ficha && !dias && !semFicha && !semEscala
  // Sem sinal, vale o que o aparelho tem.
  const esperando = useTemServidor() && (dosFeitos.carregando || dasLotacoes.carregando || lendoAEscala)

  const itens = useMemo((): ParaFazerHoje[] => {
    if (!ator) return []
    const lotada = lotacoes.filter(({ status }) => status === 'Ativo').map(({ postoId }) => postoId)
    const deHoje = postosDaEscala(dias ?? [], agora)
    const dela = new Set([...lotada, ...deHoje, profile?.postoId ?? ''].filter(Boolean))
    const porId = mapaPorId(rotinaDaPessoa(modelos, ator, dela, dia))
    const semServico = (modelo: ModeloChecklist) => naoSeEsperaNinguem(modelo, dia)
    const pedidos = [...porId.values()].map(modelo =>
      semServico(modelo) ? { ...modelo, semServico: [], horaLimite: null } : modelo,
    )
    const rotina = rotinaDosChecklists(pedidos, feitos, [dia], paraISO(agora))
    const doDia = (rotina.dias[0]?.itens ?? []).map(item => {
      const modelo = porId.get(item.modeloId)!
      return { ...item, modelo, semServico: semServico(modelo) }
    })
    return doDia.sort((a, b) => Number(jaFoiFeito(a)) - Number(jaFoiFeito(b)))
  }, [ator, profile?.postoId, modelos, feitos, lotacoes, dias, dia, agora])
  return {
    itens,
    carregando: carregando || esperando,
    erro: erro ?? dosFeitos.erro ?? (itens.length ? null : dasLotacoes.erro),
  }
}
