/*
 * Gives the convention screens the configured policies, the permission to edit them and the ways
 * to save. aplicar takes the outcome of a list operation: a good one goes to gravar as a new
 * politicasBeneficio, a bad one becomes an error toast and false. gravar wraps salvar in
 * useGravacao, which words a failed save through motivoDaFalha.
 */
import { type ParametrosDoDp, type QuemRespondeu, useParametrosDP } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { Resultado } from '../lista'

/**
 * An Error whose message is empty, or just a full stop, also falls back to semMotivo, because the
 * empty string left over is falsy.
 */
export const motivoDaFalha = (falha: unknown, semMotivo: string): string =>
  (falha instanceof Error && falha.message.replace(/\.$/, '')) || semMotivo

export function useConvencoesDoBeneficio() {
  const { config, salvar, erro, carregadoDoBanco } = useParametrosDP()
  const { ator, user, profile } = useAuth()
  const notify = useToast()
  const { gravar: contando, gravando } = useGravacao({
    frase: falha =>
      `Nada foi gravado: ${motivoDaFalha(falha, 'erro ao salvar (confira as regras de acesso do banco de dados)')}`,
  })
  const gravar = (mudanca: Partial<ParametrosDoDp>, feito: string) => contando(() => salvar(mudanca).then(() => feito))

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
    // A function, so em is the moment of the answer and not that of the render.
    quem: (): QuemRespondeu => ({ por: user?.uid ?? '', porNome: profile?.nome ?? '', em: agoraEmISO() }),
  }
}

export type TelaDasConvencoes = ReturnType<typeof useConvencoesDoBeneficio>
