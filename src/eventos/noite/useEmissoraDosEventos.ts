import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { empresaQueEmite } from '@/faturamento/cobrar/recebimento'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { useEventosConfig } from './useEventosConfig'

/** A empresa em nome de quem saem hoje os papéis dos eventos; nula se não se escolheu, e há mais de uma. */
export function useEmissoraDosEventos(): { emissora: Empresa | null; carregando: boolean } {
  const { ator } = useAuth()
  const { cfg, pronto } = useEventosConfig()
  const { data: empresas, carregando } = useCollection('empresas')
  const empresaId = cfg.empresaEmissoraId
  // A quem só alcança algumas, a que sobra não é a única.
  const seSabe = !!empresaId || !ator || !limitesDe(ator).empresas.length
  return { emissora: seSabe ? empresaQueEmite({ empresaId }, empresas) : null, carregando: carregando || !pronto }
}
