import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { useCollection } from '@/data/leituras/ganchos'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { modelosDeOrdem } from '../../plano/modelosDeOrdem'
import type { CadastrosDaOrdem } from './montarOrdem'

/** Tudo de que sai uma ordem preenchida; nulo enquanto falta alguma parte. */
export function useCadastrosDaOrdem(): CadastrosDaOrdem | null {
  const contratos = useCollection('contratos')
  const postos = usePostosVisiveis()
  const clientes = useCollection('clientes')
  const lotacoes = useCollection('escalas')
  const pessoas = useQuadroDaEquipe()
  const mudancas = useCollection('ordens_servico_modelos')
  const modelos = useMemo(() => modelosDeOrdem(mudancas.data), [mudancas.data])
  if ([contratos, postos, clientes, lotacoes, pessoas, mudancas].some(({ loading }) => loading)) return null
  return {
    contratos: contratos.data,
    postos: postos.data,
    clientes: clientes.data,
    lotacoes: lotacoes.data,
    pessoas: pessoas.data,
    modelos,
  }
}
