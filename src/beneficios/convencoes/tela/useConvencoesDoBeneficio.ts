import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { type ParametrosDoDp, type QuemRespondeu, useParametrosDP } from '@/folha/parametros'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { Resultado } from '../lista'

export const motivoDaFalha = (falha: unknown, semMotivo: string): string =>
  (falha instanceof Error && falha.message.replace(/\.$/, '')) || semMotivo

export function useConvencoesDoBeneficio() {
  const { config, salvar, erro, carregadoDoBanco } = useParametrosDP()
  const { ator, user, profile } = useAuth()
  const notify = useToast()
  const [gravando, setGravando] = useState(false)

  async function gravar(mudanca: Partial<ParametrosDoDp>, feito: string): Promise<boolean> {
    setGravando(true)
    try {
      await salvar(mudanca)
      notify(feito)
      return true
    } catch (falha) {
      const motivo = motivoDaFalha(falha, 'erro ao salvar (confira as regras de acesso do banco de dados)')
      notify(`Nada foi gravado: ${motivo}`, 'error')
      return false
    } finally {
      setGravando(false)
    }
  }

  async function aplicar(resultado: Resultado, feito: string): Promise<boolean> {
    if (resultado.ok) return gravar({ politicasBeneficio: resultado.politicas }, feito)
    notify(resultado.motivos.join(' '), 'error')
    return false
  }

  return {
    config,
    erro,
    carregadoDoBanco,
    gravando,
    gravar,
    aplicar,
    politicas: (config.politicasBeneficio ?? []).filter(Boolean),
    podeEditar: ator !== null && atorPode(ator, 'dpParametros'),
    quem: (): QuemRespondeu => ({ por: user?.uid ?? '', porNome: profile?.nome ?? '', em: agoraEmISO() }),
  }
}

export type TelaDasConvencoes = ReturnType<typeof useConvencoesDoBeneficio>
