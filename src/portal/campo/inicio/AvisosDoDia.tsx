/*
 * Two banners for the field home screen: today's escort and today's visit route. Each component
 * gathers its own data, passes it with the current day to a decision function from faixas, and
 * draws the result as a link to the matching screen. When that function returns null, nothing is
 * drawn.
 */
import { onde } from '@nuvem/cliente/banco'
import { fichaDe } from '@/campo/visitar/direitos'
import { lerExecucaoVisita, lerRotaDeVisita } from '@/campo/visitar/leitura'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useMinhasEscoltas } from '@/rondas/guarnicao/useMinhasEscoltas'
import { useAuth } from '@/sessao/contexto'
import { FaixaDoCampo } from './FaixaDoCampo'
import { faixaDaEscolta, faixaDaRota } from './faixas'

export function EscoltaDoDia({ uid, hoje }: { uid: string; hoje: Dia }) {
  const faixa = faixaDaEscolta(useMinhasEscoltas(uid).missoes, hoje)
  return faixa && <FaixaDoCampo faixa={faixa} para="/app/minha-escolta" />
}

export function RotaDoDia({ hoje }: { hoje: Dia }) {
  const { ator } = useAuth()
  // With no actor, or an actor without a file id, the filter compares with '-'. The hooks below
  // must run on every render, so the query gets a placeholder value instead of being skipped.
  const doSupervisor = onde('supervisorId', '==', (ator && fichaDe(ator)) || '-')
  const rotas = useCollection('rotas_visitas', doSupervisor)
  const execucoes = useCollection('visitas_execucoes', doSupervisor, onde('data', '==', hoje))
  const postos = useCollection('postos')
  // Antes de saber o que já se fez hoje, e que postos fecharam, apareceria por fazer a rota que não se faz.
  if (execucoes.carregando || postos.carregando) return null
  const faixa = faixaDaRota(
    rotas.data.map(dados => lerRotaDeVisita(dados)),
    execucoes.data.map(dados => lerExecucaoVisita(dados)),
    hoje,
    postos.data,
  )
  return faixa && <FaixaDoCampo faixa={faixa} para="/app/minha-rota" />
}
