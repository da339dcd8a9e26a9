import { useMemo } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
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
  const { data: todos, loading: lendo } = useCollection('config')
  const { data: privado, loading: lendoPrivado } = useDoc<{ id: string }>(
    ehAdmin ? 'config_privada' : semColecao,
    DOCUMENTO_DA_COMUNICACAO,
  )
  return useMemo(() => {
    const docs: DocumentosDaConfig = Object.fromEntries(todos.map(doc => [doc.id, doc]))
    const cfg = normalizarConfigDaComunicacao(docs[DOCUMENTO_DA_COMUNICACAO], privado)
    const email = (docs[DOCUMENTO_DO_EMAIL] as ContaDeEmailPrincipal | undefined) ?? null
    return {
      carregando: lendo || lendoPrivado,
      cfg,
      docs,
      email,
      envioDesligado: email?.envioDesligado === true,
      principalConectada: !!email?.host,
      remetentes: cfg.remetentes,
    }
  }, [todos, privado, lendo, lendoPrivado])
}
