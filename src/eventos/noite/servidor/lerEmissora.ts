import type { Transacao } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { empresaQueEmite } from '@/faturamento/cobrar/recebimento'
import { comPadroes } from '@/shell/identidade/identidade'
import type { EmissoraNoPapel, EventosConfig } from '../../tipos'

/** Em nome de quem sai o papel de uma noite: da empresa `id`, se ele já saiu por ela, ou da que hoje emite. */
export async function lerEmissora(t: Transacao, ambiente: string, id?: string | null): Promise<EmissoraNoPapel> {
  const raiz = `orgs/${ambiente}`
  const empresaId = id || (await t.ler<EventosConfig>(`${raiz}/config/eventos`))?.empresaEmissoraId
  const empresa = empresaQueEmite({ empresaId }, await t.buscar<Empresa>(`${raiz}/empresas`))
  if (empresa) return { id: empresa.id, nome: empresa.nome, cnpj: empresa.cnpj ?? '', endereco: empresa.endereco ?? '' }
  const { nomeExibicao } = comPadroes(await t.ler(`${raiz}/config/layout`))
  return { id: null, nome: nomeExibicao, cnpj: '', endereco: '' }
}
