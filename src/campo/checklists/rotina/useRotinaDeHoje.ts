import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { hoje, paraISO } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useAuth } from '@/sessao/contexto'
import type { ModeloChecklist } from '../checklistMotor'
import { type ItemDaRotina, rotinaDosChecklists } from '../rotinaDosChecklists'
import { rotinaDaPessoa } from './rotinaDaPessoa'

export interface ParaFazerHoje extends ItemDaRotina {
  modelo: ModeloChecklist
}

const FEITOS: readonly string[] = ['no-prazo', 'com-atraso', 'feito']
export const jaFoiFeito = ({ situacao }: ItemDaRotina): boolean => FEITOS.includes(situacao)

/** Os checklists de hoje desta pessoa, com a situação de cada um agora. */
export function useRotinaDeHoje() {
  const { ator, profile } = useAuth()
  const agora = useAgora()
  const dia = hoje()
  const { data: modelos, carregando, erro } = useCollection('checklists')
  const dosFeitos = useCollection('checklists_execucoes', onde('data', '==', dia))
  const feitos = dosFeitos.data
  // Só as próprias: é assim que o guarda sabe em que posto está.
  const dasLotacoes = useCollection(ator?.role === 'Colaborador' ? 'escalas' : semColecao)
  const lotacoes = dasLotacoes.data
  // Sem sinal, vale o que o aparelho tem.
  const esperando = useTemServidor() && (dosFeitos.carregando || dasLotacoes.carregando)

  const itens = useMemo((): ParaFazerHoje[] => {
    if (!ator) return []
    const postos = lotacoes.filter(({ status }) => status === 'Ativo').map(({ postoId }) => postoId)
    const dela = new Set([...postos, profile?.postoId ?? ''].filter(Boolean))
    const porId = new Map(rotinaDaPessoa(modelos, ator, dela, dia).map(modelo => [modelo.id, modelo]))
    const { dias } = rotinaDosChecklists([...porId.values()], feitos, [dia], paraISO(agora))
    const doDia = (dias[0]?.itens ?? []).map(item => ({ ...item, modelo: porId.get(item.modeloId)! }))
    return doDia.sort((a, b) => Number(jaFoiFeito(a)) - Number(jaFoiFeito(b)))
  }, [ator, profile?.postoId, modelos, feitos, lotacoes, dia, agora])
  return {
    itens,
    carregando: carregando || esperando,
    erro: erro ?? dosFeitos.erro ?? (itens.length ? null : dasLotacoes.erro),
  }
}
