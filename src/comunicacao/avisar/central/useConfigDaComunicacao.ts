import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { type DocumentosDaConfig, normalizarConfigDaComunicacao } from '../configDaComunicacao'
import {
  type ConfigDaComunicacao,
  type ContaDeEmailPrincipal,
  DOCUMENTO_DA_COMUNICACAO,
  DOCUMENTO_DO_EMAIL,
} from '../tipos'

export interface CentralDeComunicacao {
  carregando: boolean
  /** Sem ler o que há, mostrar-se-ia tudo de fábrica, e quem ajustasse um aviso apagaria a lista dele. */
  erro: string | null
  cfg: ConfigDaComunicacao
  /** Os documentos de `config`, por id. */
  docs: DocumentosDaConfig
  email: ContaDeEmailPrincipal | null
  envioDesligado: boolean
  principalConectada: boolean
  remetentes: ConfigDaComunicacao['remetentes']
}

/** O que a Central de Comunicação ajusta, ao vivo. Os destinatários, só um administrador os lê. */
export function useConfigDaComunicacao(ehAdmin: boolean): CentralDeComunicacao {
  const config = useColecaoConferida('config')
  const reservado = useDoc<{ id: string }>(ehAdmin ? 'config_privada' : semColecao, DOCUMENTO_DA_COMUNICACAO)
  const { data: todos } = config
  const { data: privado } = reservado
  const { carregando, erro } = estadoDasLeituras(config, reservado)
  return useMemo(() => {
    const docs: DocumentosDaConfig = Object.fromEntries(todos.map(doc => [doc.id, doc]))
    const cfg = normalizarConfigDaComunicacao(docs[DOCUMENTO_DA_COMUNICACAO], privado)
    const email = (docs[DOCUMENTO_DO_EMAIL] as ContaDeEmailPrincipal | undefined) ?? null
    return {
      carregando,
      erro,
      cfg,
      docs,
      email,
      envioDesligado: email?.envioDesligado === true,
      principalConectada: !!email?.host,
      remetentes: cfg.remetentes,
    }
  }, [todos, privado, carregando, erro])
}
