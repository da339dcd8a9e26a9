import type { Banco } from '@nuvem/servidor/banco'
import { paraMs } from '@/data/calendario/fuso'

export interface EmpresaComNome {
  nome?: string
  ativo?: boolean
  criadoEm?: unknown
}

/** Deixa na identidade o nome da primeira empresa cadastrada que continua ativa: vale enquanto ninguém digita outro. */
export const guardarNomeDaEmpresa = (banco: Banco, ambiente: string): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const guardada = await t.ler<{ nomeDaEmpresa?: string }>(`${raiz}/config/layout`)
    // Depois da identidade, e sem exigir que a lista fique parada: cada empresa que entra ou muda volta a passar por aqui.
    const ativas = (await banco.buscar<EmpresaComNome>(`${raiz}/empresas`)).filter(
      ({ ativo, nome }) => ativo !== false && nome?.trim(),
    )
    const [primeira] = ativas.sort((a, b) => (paraMs(a.criadoEm) ?? 0) - (paraMs(b.criadoEm) ?? 0))
    const nomeDaEmpresa = primeira?.nome?.trim() ?? ''
    if ((guardada?.nomeDaEmpresa ?? '') !== nomeDaEmpresa) t.mesclar(`${raiz}/config/layout`, { nomeDaEmpresa })
  })

/** As empresas cadastradas antes de a identidade guardar o nome delas. */
export async function guardarNomesDasEmpresas(banco: Banco): Promise<void> {
  for (const { id } of await banco.buscar('orgs')) await guardarNomeDaEmpresa(banco, id)
}
