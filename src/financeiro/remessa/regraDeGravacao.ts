/*
 * Decides whether someone may save the list of paying accounts, by comparing the document before
 * and after and asking for reach over the company of an account that was added, removed or edited.
 */
import type { MudancaDeDocumento, Procura } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import type { Empresa } from '@/cadastro/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { empresaQuePaga } from './contaQuePaga'
import type { ContaDaRemessa, RemessaConfig } from './tipos'

/** O documento é um só para todas as empresas: quem cuida de algumas não mexe nas contas das outras. */
export function gravaAsContasQuePagam(quem: Ator, { antes, depois }: MudancaDeDocumento, procurar?: Procura): boolean {
  const [havia, ficam] = [antes, depois].map(dados => (dados as RemessaConfig | null)?.contas ?? [])
  if (!Array.isArray(ficam) || !ficam.every(conta => typeof conta?.cnpj === 'string')) return false
  const faltam = (de: ContaDaRemessa[], em: ContaDaRemessa[]) => de.filter(uma => !em.some(outra => iguais(uma, outra)))
  const empresas = procurar?.<Empresa>('empresas', []) ?? []
  // An edited account shows up twice, as it was and as it is now, so moving it from one company to
  // another needs reach over both. Untouched accounts are not checked.
  return [...faltam(havia!, ficam), ...faltam(ficam, havia!)].every(conta => {
    const empresa = empresaQuePaga(conta, empresas)
    return !empresa || alcancaEmpresa(quem, empresa.id)
  })
}
