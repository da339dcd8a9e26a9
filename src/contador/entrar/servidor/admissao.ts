import { decodificar } from '@nuvem/comum/valores'
import type { ContaDeQuemAge, LerDoAmbiente } from '@nuvem/servidor/salas'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { ehIdDeAmbiente } from '@/sessao/ajustes'
import { type Ator, lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { lerVinculoDoContador, nomeDoContador, type VinculoLido, vinculoValeEm } from '../../convidar/vinculo'
import { type AcessoDoContador, VINCULOS } from '../../tipos'

const VALIDADE_DO_SEGUNDO_FATOR_MS = 12 * 3_600_000

/** Até quando vale o código que a sessão passou; zero se nunca passou. */
export const fimDoSegundoFator = (passouEm: number | null): number =>
  passouEm === null ? 0 : passouEm + VALIDADE_DO_SEGUNDO_FATOR_MS

export const ehContaDeContador = (marcas: ContaDeQuemAge['marcas']): boolean => marcas.tipo === 'contador'

/** O vínculo, se o cliente recebe este contador agora. */
export function vinculoEmVigor(guardado: object | null, ambiente: object | null, agora: number): VinculoLido | null {
  const { acesso } = lerMarcaDaCentral((ambiente as { centralContador?: unknown } | null)?.centralContador)
  return acesso && guardado && vinculoValeEm(guardado, agora) ? lerVinculoDoContador(guardado) : null
}

/** O contador só está num ambiente enquanto tudo o admite; faltando qualquer coisa, não está em nenhum. */
export function contadorQueAge(conta: ContaDeQuemAge, orgId: string, ler: LerDoAmbiente): Ator & { valeAte?: number } {
  const deFora = montarAtor({ conta: lerConta(conta), orgId: '', perfil: null, grupos: [] })
  const agora = Date.now()
  const fimDaSessao = fimDoSegundoFator(conta.segundoFatorEm)
  // O nome do ambiente vem da página e vai entrar num caminho.
  if (!ehIdDeAmbiente(orgId)) return deFora

  const documento = (caminho: string) => ler(caminho).values().next().value ?? null
  // Pedidos já antes do código: lidos só depois dele, a primeira consulta da página chegaria antes e seria recusada.
  const guardado = decodificar<AcessoDoContador | null>(documento(`${VINCULOS}/${conta.uid}`))
  const vinculo = vinculoEmVigor(guardado, documento(''), agora)
  if (!conta.email || fimDaSessao <= agora || !guardado || !vinculo) return deFora
  return {
    ...deFora,
    orgId,
    nome: nomeDoContador(guardado),
    vinculo: { perfil: vinculo.perfil, empresas: vinculo.empresas },
    valeAte: Math.min(fimDaSessao, vinculo.validoAteMs ?? fimDaSessao),
  }
}
