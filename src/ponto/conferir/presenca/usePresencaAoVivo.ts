/*
 * Gathers the readings behind today's presence and narrows them to the current company.
 * useLeiturasDaPresenca joins the quadro, the registros of the day, the DP parameters and the
 * agenda collections into one pedido, which stays null until they are ready. usePresencaAoVivo
 * takes that pedido, adds the company and posto filters, then runs presencaAoVivo and, on its
 * result, noPostoAgora. Each hook holds its own per-person memory for as long as the component is
 * mounted.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { useParametrosDP } from '@/cadastro/parametros'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import type { Posto } from '@/escalas/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useRegistrosDoPonto } from '../../frequencia/useRegistrosDoPonto'
import { useQuadroDoPonto } from '../useQuadroDoPonto'
import { noPostoAgora } from './noPostoAgora'
import { type DiaDaPessoa, presencaAoVivo } from './presencaAoVivo'
import type { TurnoEmAberto } from './turnosAbertos'

const UM_MINUTO = 60_000
/**
 * A single shared array, so that while pedido is null useRecorteDaOperacao gets the same reference
 * on each render; an inline [] would be a new value every time.
 */
const SEM_POSTOS: readonly Posto[] = []

/** Tudo o que a presença de hoje lê, de todas as empresas. `pedido` é nulo até chegar tudo: meia leitura mostraria gente faltando. */
export function useLeiturasDaPresenca() {
  const agora = useAgora(UM_MINUTO)
  const hoje = diaNoFuso(agora)
  const { quadro, falha: falhaDoQuadro } = useQuadroDoPonto(useQuadroDaEquipe())
  const { registros, erro: erroAoLer } = useRegistrosDoPonto({ de: hoje, ate: hoje })
  const { config, carregadoDoBanco, erro } = useParametrosDP()
  // Both ends are included: with hoje at 2026-03-10 the range is 2026-03-09 to 2026-03-10. The
  // registros above are asked for today alone.
  const deOntemEHoje = [onde('data', '>=', somarDias(hoje, -1)), onde('data', '<=', hoje)]
  const turnos = useColecaoConferida('turnos', ...deOntemEHoje)
  const vagas = useColecaoConferida('escalas_resumos', ...deOntemEHoje)
  const rondas = useColecaoConferida('rondas_sem_trilha', ...deOntemEHoje)
  const daAgenda = estadoDasLeituras(...[turnos, vagas, rondas].map(seTiverAcesso))
  const pronto = carregadoDoBanco && !daAgenda.carregando && !daAgenda.erro
  // The initialiser runs once, so the memory outlives each recalculation of the memo; building it
  // inside useMemo would empty it whenever a reading changed.
  const [memoria] = useState(() => criarMemoriaPorPessoa<DiaDaPessoa>())
  const pedido = useMemo(() => {
    if (!quadro || !registros || !pronto) return null
    const { toleranciaAtrasoMin, minutosParaFalta } = config
    return {
      ...quadro,
      ...registros,
      turnos: turnos.data,
      vagas: vagas.data,
      rondas: rondas.data,
      hoje,
      memoria,
      agora: new Date(agora),
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
      calendario: config,
    }
  }, [quadro, registros, pronto, turnos.data, vagas.data, rondas.data, config, hoje, agora, memoria])
  // The first failure in this order is the one reported. Only erroAoLer still has to be turned
  // into a sentence here.
  const falha = falhaDoQuadro ?? erro ?? daAgenda.erro ?? (erroAoLer && mensagemDeErro(erroAoLer, 'ler o ponto'))
  return { pedido, quadro, hoje, agora, falhaDoQuadro, falha }
}

export function usePresencaAoVivo() {
  const { pedido, agora, falha } = useLeiturasDaPresenca()
  const { pertenceEmpresa } = useEmpresa()
  const contratos = useCollection('contratos').data
  const { passa } = useRecorteDaOperacao(pedido?.postos ?? SEM_POSTOS, contratos)
  const conhece = useConhecedorDosPostos(contratos)
  const [memoria] = useState(() => criarMemoriaPorPessoa<TurnoEmAberto[]>())
  const presenca = useMemo(() => {
    if (!pedido) return null
    // A posto that conhece refuses yields an empty array, which flatMap drops, leaving a set of
    // ids only.
    const conhecidos = new Set(pedido.postos.flatMap(posto => (conhece(posto) ? posto.id : [])))
    const postoNaEmpresa = ({ postoId }: { postoId: string }) => conhecidos.has(postoId) && passa(postoId)
    const daEmpresa = { ...pedido, pertenceEmpresa, postoNaEmpresa }
    const aoVivo = presencaAoVivo(daEmpresa)
    // noPostoAgora needs the people already worked out by presencaAoVivo, so the order of the two
    // calls matters.
    return { ...aoVivo, noPosto: noPostoAgora(daEmpresa, aoVivo.pessoas, memoria) }
  }, [pedido, pertenceEmpresa, passa, conhece, memoria])
  return { presenca, agora, falha }
}
