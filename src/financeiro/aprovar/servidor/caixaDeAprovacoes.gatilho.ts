/*
 * Keeps the approvals box in step with the data. A change in a source's own record updates just
 * that request, through `acompanharPedido`; a change in policy, people, groups or substitutions
 * rebuilds the box of the whole environment, through `refazerCaixa`. `quando` filters first, so
 * writes that cannot matter start no work.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { Usuario } from '../pessoaDoAmbiente'
import { FONTES } from './fontes'
import { acompanharPedido, refazerCaixa } from './manterCaixa'

/** Os campos que mudam quem decide. */
const DE_QUEM_DECIDE: Readonly<Record<string, readonly string[]>> = {
  config: ['compras', 'categoriasFinanceiras'],
  financeiro_config: ['limites'],
  usuarios: ['ativo', 'role', 'permissoes', 'permissoesModelo', 'grupoId', 'gruposIds'],
  grupos: ['permissoes'],
  aprovacoes_substituicoes: ['inicio', 'canceladaEm'],
}

const fonteDa = (colecao: string) => FONTES.find(fonte => fonte.colecao === colecao)

// Admitir um colaborador comum não muda a caixa de ninguém.
const podeDecidir = (usuario: Partial<Usuario> | null) =>
  papeisDaEquipe.some(papel => papel === usuario?.role) ||
  !!usuario?.permissoes?.papeisExtras?.length ||
  !!usuario?.grupoId

export default gatilho({
  colecao: [...FONTES.map(({ colecao }) => colecao), ...Object.keys(DE_QUEM_DECIDE)],
  quando({ colecao, antes, depois }) {
    const fonte = fonteDa(colecao)
    // Either side counts: a request that has just left the queue waits only in `antes`, and its
    // exit must still be noted.
    if (fonte) return [antes, depois].some(registro => registro && fonte.espera(registro))
    if (colecao === 'usuarios' && ![antes, depois].some(podeDecidir)) return false
    // `?? null` makes an absent field equal to a null one, so that difference alone rebuilds
    // nothing.
    return DE_QUEM_DECIDE[colecao]!.some(campo => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null))
  },
  executar(disparo, { banco }) {
    const fonte = fonteDa(disparo.colecao)
    return fonte ? acompanharPedido(banco, fonte, disparo) : refazerCaixa(banco, disparo.ambiente)
  },
})
