/*
 * Reads the unions and agreements for the benefits screen, and only when the key has already
 * counted. While reading, or after a failure, regua is null; a failure also brings a message that
 * the older calculation was used.
 */
import { useMemo } from 'react'
import { type ComAsChaves, chaveJaContou } from '@/convencoes/regua/chaves'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { motivoDoErro } from '@/sessao/erros/frases'

/** O cadastro de sindicatos e convenções, lido só se a chave já contou nalgum mês. */
export function useReguaSindical(config: ComAsChaves) {
  const chave = chaveJaContou(config)
  // Both hooks run on each render, as React requires; with the key off they receive semColecao in
  // place of a name.
  const sindicatos = useCollection(chave ? 'sindicatos' : semColecao)
  const instrumentos = useCollection(chave ? 'instrumentos' : semColecao)
  // Lack of access comes before a reading error, and the first of the two collections to fail
  // gives the reason.
  const falha = [sindicatos, instrumentos]
    .map(({ erro: erroAoLer, semAcesso }) => semAcesso || (erroAoLer && motivoDoErro(erroAoLer)))
    .find(Boolean)
  const erro =
    chave && falha
      ? `A chave dos sindicatos está ligada, mas o cadastro de Sindicatos e Convenções não pôde ser lido (${falha}). Os benefícios desta tela saíram pela conta de antes da chave — abra com um usuário do RH ou do Financeiro.`
      : null
  const carregando = chave && !erro && (sindicatos.carregando || instrumentos.carregando)
  const lido = chave && !erro && !carregando
  // Keeps the same object between renders while the data is unchanged, so effects and memos that
  // depend on it do not run again.
  const regua = useMemo<ReguaSindical | null>(
    () => (lido ? { sindicatos: sindicatos.data, instrumentos: instrumentos.data } : null),
    [lido, sindicatos.data, instrumentos.data],
  )
  return { regua, carregando, erro, chave }
}
