import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Ator, atendeOAmbiente, montarAtor } from '@/sessao/permissoes/ator'

export function conferirQuemAtende(ator: Ator, orgId: string): void {
  if (!atendeOAmbiente(ator, orgId)) throw new ErroDaNuvem('permission-denied', 'Você não atende este cliente.')
}

/** A equipe da plataforma dentro do ambiente do cliente, como numa visita de suporte. */
export const noCliente = (ator: Ator, orgId: string): Ator => ({
  ...montarAtor({ conta: ator, orgId, perfil: null, grupos: [] }),
  nome: ator.nome,
})
