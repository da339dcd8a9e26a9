import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { estaBaixado } from '../bens/filtrarAtivos'
import type { Ativo, LugarDoBem } from '../tipos'

export interface BemSemEndereco {
  ativo: Ativo
  nivel: 'grave' | 'atencao'
  motivo: string
}

export interface QuemTemBens {
  /** Nulo enquanto não se sabe, ou para quem não lê os postos. */
  postos: ReadonlyMap<string, Posto> | null
  pessoas: ReadonlySet<string> | null
  pessoasDesligadas: ReadonlySet<string>
  /** Para quem só alcança parte das empresas ou dos postos, o que não se lê pode existir. */
  soParte?: boolean
}

function problema(
  { posseTipo, posseId, posseNome, derivadoEm }: Pick<Ativo, 'posseTipo' | 'posseId' | 'posseNome' | 'derivadoEm'>,
  { postos, pessoas, pessoasDesligadas, soParte }: QuemTemBens,
): Omit<BemSemEndereco, 'ativo'> | null {
  const grave = (motivo: string) => ({ nivel: 'grave', motivo }) as const
  if (!posseTipo) return derivadoEm ? grave('Ninguém o tem: registre onde ele está.') : null
  if (posseTipo === 'posto' && postos) {
    const posto = postos.get(posseId ?? '')
    if (!posto) return soParte ? null : grave(`O posto ${posseNome || 'em que estava'} não existe mais.`)
    return postoAtivo(posto) ? null : { nivel: 'atencao', motivo: `O posto ${posto.nome} está inativo.` }
  }
  if (posseTipo !== 'pessoa' || !pessoas) return null
  if (!pessoas.has(posseId ?? ''))
    return soParte ? null : grave(`${posseNome || 'Quem o tinha'} não está mais no cadastro.`)
  return pessoasDesligadas.has(posseId ?? '') ? grave(`Está com ${posseNome || 'alguém'}, que já saiu.`) : null
}

/** Quem o recebeu estava sem sinal, e deu-se baixa sem o saber. */
const baixadoComAlguem = ({ posseTipo, posseNome }: Ativo): Omit<BemSemEndereco, 'ativo'> | null =>
  posseTipo === 'pessoa'
    ? { nivel: 'grave', motivo: `Está baixado, e ${posseNome || 'alguém'} o recebeu: estorne a baixa, na ficha dele.` }
    : null

/** O posto está aberto, ou a pessoa ainda trabalha aqui. */
export const aindaRecebe = ({ tipo, id, nome }: LugarDoBem, quem: QuemTemBens): boolean =>
  !problema({ posseTipo: tipo, posseId: id, posseNome: nome }, quem)

/** Bens que ninguém sabe onde procurar. Os graves primeiro. */
export const bensSemEndereco = (ativos: readonly Ativo[], quem: QuemTemBens): BemSemEndereco[] =>
  ativos
    .flatMap(ativo => {
      const achado = estaBaixado(ativo) ? baixadoComAlguem(ativo) : problema(ativo, quem)
      return achado ? [{ ativo, ...achado }] : []
    })
    .sort((a, b) => Number(b.nivel === 'grave') - Number(a.nivel === 'grave'))
