import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useParametrosDP } from '@/folha/parametros'
import { useEmpresa } from '@/sessao/empresa'
import { criarMemoriaPorPessoa } from '../../frequencia/memoriaPorPessoa'
import { useRegistrosDoPonto } from '../../frequencia/useRegistrosDoPonto'
import { falhaDasLeituras, useQuadroDoPonto } from '../useQuadroDoPonto'
import { type DiaDaPessoa, presencaAoVivo } from './presencaAoVivo'

const UM_MINUTO = 60_000

/** `presenca` é nula até chegar tudo: meia leitura mostraria gente faltando. */
export function usePresencaAoVivo() {
  const agora = useAgora(UM_MINUTO)
  const hoje = diaNoFuso(agora)
  const { quadro, falha } = useQuadroDoPonto(useQuadroDaEquipe())
  const { registros, error } = useRegistrosDoPonto({ de: hoje, ate: hoje })
  const { config, carregadoDoBanco, erro } = useParametrosDP()
  const { pertenceEmpresa } = useEmpresa()
  const [memoria] = useState(() => criarMemoriaPorPessoa<DiaDaPessoa>())
  const presenca = useMemo(() => {
    if (!quadro || !registros || !carregadoDoBanco) return null
    const { toleranciaAtrasoMin, minutosParaFalta } = config
    return presencaAoVivo({
      ...quadro,
      ...registros,
      hoje,
      pertenceEmpresa,
      memoria,
      agora: new Date(agora),
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
      calendario: config,
    })
  }, [quadro, registros, carregadoDoBanco, config, hoje, agora, pertenceEmpresa, memoria])
  return { presenca, agora, falha: falha ?? erro ?? falhaDasLeituras([{ error }], 'ler o ponto') }
}
