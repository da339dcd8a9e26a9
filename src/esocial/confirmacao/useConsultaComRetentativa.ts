/*
 * Asks the server for a company's environment and certificate and keeps the answer, the error and
 * the loading flag together. The effect asks again when the company, `versao` or `tentativa`
 * changes. A failure schedules a rise in `tentativa` after a minute, so it keeps trying until an
 * answer comes, and the caller can use the same function to try at once.
 */
import { useCallback, useEffect, useState } from 'react'
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'

export interface SituacaoDaEmpresaNoEsocial {
  ambiente: AmbienteDoEsocial
  certificado: { guardado: boolean; cnpj?: string | null; validade?: string | null; vencido?: boolean }
}

interface Consulta {
  dados: SituacaoDaEmpresaNoEsocial | null
  erro: string | null
  carregando: boolean
}

const VAZIA: Consulta = { dados: null, erro: null, carregando: false }
const ESPERA_DEPOIS_DA_FALHA = 60_000

function lerSituacao(empresaId: string) {
  const pedido = { acao: 'situacao', empresaId }
  return pedirAoEsocial(pedido) as Promise<SituacaoDaEmpresaNoEsocial>
}

/** O ambiente e o certificado da empresa `chave`; mudar `versao` pergunta de novo. */
export function useConsultaComRetentativa(chave: string | null | undefined, versao = 0) {
  const [consulta, setConsulta] = useState(VAZIA)
  const [tentativa, setTentativa] = useState(0)
  const tentarDeNovo = useCallback(() => setTentativa(feitas => feitas + 1), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `versao` e `tentativa` existem para repetir a pergunta.
  useEffect(() => {
    if (!chave) return setConsulta(VAZIA)
    let vale = true
    let relogio: ReturnType<typeof setTimeout> | undefined
    // Keeps the previous answer while the new one is on its way, so the screen does not go blank
    // at each repeat.
    setConsulta(antes => ({ ...antes, carregando: true }))
    lerSituacao(chave).then(
      dados => vale && setConsulta({ ...VAZIA, dados }),
      falha => {
        if (!vale) return
        setConsulta({ ...VAZIA, erro: mensagemDoErroDoEsocial(falha) })
        relogio = setTimeout(tentarDeNovo, ESPERA_DEPOIS_DA_FALHA)
      },
    )
    // Runs before each new question: a late answer is ignored, and a pending retry is cancelled so
    // a manual one does not lead to two.
    return () => {
      vale = false
      clearTimeout(relogio)
    }
  }, [chave, versao, tentativa, tentarDeNovo])

  return { ...consulta, tentarDeNovo }
}
