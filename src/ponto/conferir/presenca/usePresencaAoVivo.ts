import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useParametrosDP } from '@/folha/parametros'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { criarMemoriaPorPessoa } from '../../frequencia/memoriaPorPessoa'
import { useRegistrosDoPonto } from '../../frequencia/useRegistrosDoPonto'
import { useQuadroDoPonto } from '../useQuadroDoPonto'
import { noPostoAgora } from './noPostoAgora'
import { type DiaDaPessoa, presencaAoVivo } from './presencaAoVivo'
import type { TurnoEmAberto } from './turnosAbertos'

const UM_MINUTO = 60_000

/** Tudo o que a presença de hoje lê, de todas as empresas. `pedido` é nulo até chegar tudo: meia leitura mostraria gente faltando. */
export function useLeiturasDaPresenca() {
  const agora = useAgora(UM_MINUTO)
  const hoje = diaNoFuso(agora)
  const { quadro, falha: falhaDoQuadro } = useQuadroDoPonto(useQuadroDaEquipe())
  const { registros, erro: erroAoLer } = useRegistrosDoPonto({ de: hoje, ate: hoje })
  const { config, carregadoDoBanco, erro } = useParametrosDP()
  const [memoria] = useState(() => criarMemoriaPorPessoa<DiaDaPessoa>())
  const pedido = useMemo(() => {
    if (!quadro || !registros || !carregadoDoBanco) return null
    const { toleranciaAtrasoMin, minutosParaFalta } = config
    return {
      ...quadro,
      ...registros,
      hoje,
      memoria,
      agora: new Date(agora),
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
      calendario: config,
    }
  }, [quadro, registros, carregadoDoBanco, config, hoje, agora, memoria])
  const falha = falhaDoQuadro ?? erro ?? (erroAoLer && mensagemDeErro(erroAoLer, 'ler o ponto'))
  return { pedido, quadro, hoje, agora, falhaDoQuadro, falha }
}

export function usePresencaAoVivo() {
  const { pedido, agora, falha } = useLeiturasDaPresenca()
  const { pertenceEmpresa } = useEmpresa()
  const [memoria] = useState(() => criarMemoriaPorPessoa<TurnoEmAberto[]>())
  const presenca = useMemo(() => {
    if (!pedido) return null
    const daEmpresa = { ...pedido, pertenceEmpresa }
    const aoVivo = presencaAoVivo(daEmpresa)
    return { ...aoVivo, noPosto: noPostoAgora(daEmpresa, aoVivo.pessoas, memoria) }
  }, [pedido, pertenceEmpresa, memoria])
  return { presenca, agora, falha }
}
