import { useEffect } from 'react'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { guardarModelosDoRosto } from '@/shell/sessao/guardarTelas'
import { useNomesDosBotoes } from '../../aparencia/useAparencia'
import { fichaDeQuemBatePorSi, useLeiturasDaBatida } from './useLeiturasDaBatida'

/**
 * Sair da conta leva as cópias deste telefone. Quem entra com sinal e só vai à garagem bater o ponto já as tem, sem ter passado pela
 * tela dele. Nunca para quem bate pelos outros: seriam os rostos de todos.
 */
export function CopiaParaBater() {
  const quem = useAuth()
  const { ator, role, permissoes, isSuperAdmin } = quem
  const precisa =
    !!fichaDeQuemBatePorSi(quem) &&
    podeAbrir(role, 'ponto-celular', permissoes, isSuperAdmin) &&
    !!ator &&
    !leColecaoInteira('biometria', ator)
  return precisa && <Leituras />
}

function Leituras() {
  const { rostos } = useLeiturasDaBatida()
  useNomesDosBotoes()
  const temRosto = rostos.data.length > 0
  useEffect(() => {
    if (temRosto) void guardarModelosDoRosto()
  }, [temRosto])
  return null
}
