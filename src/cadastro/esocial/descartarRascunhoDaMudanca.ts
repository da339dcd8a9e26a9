import { noServidor } from '@nuvem/cliente/funcoes'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

/** O dia deixou de ter mudança de contrato. Não falha: a ficha já foi gravada, e só resta avisar. */
export async function descartarRascunhoDaMudanca(
  funcionarioId: string,
  aPartirDe: Dia,
  avisar: (texto: string, tipo: 'error') => void,
): Promise<void> {
  try {
    await noServidor<typeof import('@/esocial/servidor/descartarMudancaDesfeita.funcao')>('descartarMudancaDesfeita')({
      funcionarioId,
      aPartirDe,
    })
  } catch {
    avisar(`O rascunho do S-2206 de ${diaBr(aPartirDe)} não foi descartado: descarte-o na Central do eSocial.`, 'error')
  }
}
