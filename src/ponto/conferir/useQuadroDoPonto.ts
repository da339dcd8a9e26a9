import { useMemo } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'

/** Quem trabalha, onde e para quem. `quadro` é nulo até chegar tudo. */
export function useQuadroDoPonto(equipe: RespostaDaColecao<Funcionario>) {
  const escalas = useCollection('escalas')
  const postos = useCollection('postos')
  const clientes = useCollection('clientes')
  const empresas = useCollection('empresas')
  const { carregando, erro: falha } = estadoDasLeituras(equipe, escalas, postos, seTiverAcesso(empresas))
  const pronto = !falha && !carregando && !clientes.carregando
  const soAlgunsPostos = !veOndeTodosTrabalham()
  const quadro = useMemo(() => {
    if (!pronto) return null
    const lotados = new Set(escalas.data.map(({ funcionarioId }) => funcionarioId))
    return {
      funcionarios: equipe.data,
      // Quem só vê alguns postos não recebe a lotação dos outros, e sem ela as contas sairiam erradas.
      apuraveis: soAlgunsPostos ? equipe.data.filter(({ id }) => lotados.has(id)) : equipe.data,
      escalas: escalas.data,
      postos: postos.data,
      clientes: clientes.data,
      leituraDosClientes: clientes,
      empresas: empresas.data,
    }
  }, [pronto, soAlgunsPostos, equipe.data, escalas.data, postos.data, clientes, empresas.data])
  return { quadro, falha }
}

export type QuadroDoPonto = NonNullable<ReturnType<typeof useQuadroDoPonto>['quadro']>
