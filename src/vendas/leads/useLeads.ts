import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { ETAPAS_ABERTAS, ETAPAS_FECHADAS, type Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto } from '@/data/texto/basico'
import { useAuth } from '@/sessao/contexto'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { ClienteNoCrm } from './duplicatas'
import type { ConfigComercial } from './numeros'

export interface Vendedor {
  id: string
  nome: string
}

export interface LeiturasDoCrm {
  abertas: readonly Oportunidade[]
  /** Vazia enquanto ninguém as pede. */
  fechadas: readonly Oportunidade[]
  clientes: readonly ClienteNoCrm[]
  clientesCarregando: boolean
  /** Sem os clientes não se sabe quem já é um deles. */
  erroDosClientes: Error | null
  usuarios: readonly Vendedor[]
  cfg: ConfigComercial | null
  /** Falso: `cfg` nulo não quer dizer que ninguém o ajustou. */
  cfgLida: boolean
  carregando: boolean
  comFechadas: boolean
  erro: Error | null
}

const ABERTAS = onde('etapa', 'in', [...ETAPAS_ABERTAS])
const FECHADAS = onde('etapa', 'in', [...ETAPAS_FECHADAS])

/** Os leads ao vivo. Os fechados são a história toda: só se leem para quem os mostra. */
export function useLeads(comFechadas: boolean): LeiturasDoCrm {
  const { uid, profile } = useAuth()
  const abertas = useCollection('oportunidades', ABERTAS)
  const fechadas = useCollection<Oportunidade>(comFechadas ? 'oportunidades' : semColecao, FECHADAS)
  const clientes = useCollection<ClienteNoCrm>('clientes')
  const { data: perfis } = useCollection<PerfilDeUsuario & { id: string }>('usuarios')
  const comercial = useDoc<ConfigComercial & { id: string }>('config', 'comercial')

  const usuarios = useMemo((): Vendedor[] => {
    const ativos = perfis.flatMap(({ id, nome = '', ativo }) =>
      ativo !== false && nome.trim() ? [{ id, nome: nome.trim() }] : [],
    )
    // Quem não lê a equipe ainda pode ficar com o lead.
    if (!ativos.length && uid && profile?.nome) return [{ id: uid, nome: profile.nome }]
    return ativos.sort((a, b) => compararTexto(a.nome, b.nome))
  }, [perfis, uid, profile])

  return {
    abertas: abertas.data,
    fechadas: comFechadas ? fechadas.data : [],
    clientes: clientes.data,
    clientesCarregando: clientes.carregando,
    erroDosClientes: clientes.erro,
    usuarios,
    cfg: comercial.data,
    cfgLida: !comercial.carregando && !comercial.erro && !comercial.semCopia,
    carregando: abertas.carregando || (comFechadas && fechadas.carregando),
    comFechadas,
    erro: abertas.erro ?? (comFechadas ? fechadas.erro : null),
  }
}
