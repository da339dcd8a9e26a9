import type { Meios } from '@nuvem/servidor/funcoes/funcao'

/** O tablet que estava sem rede manda os rostos depois, e a noite já pode ter sido excluída: com ela saía o resto. */
export async function apagarSemNoite(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  colecao: 'eventos_fotos' | 'eventos_tentativas',
  { id, eventoId }: { id: string; eventoId: string },
): Promise<void> {
  if (!(await banco.ler(`orgs/${ambiente}/eventos/${eventoId}`)))
    await banco.apagar(`orgs/${ambiente}/${colecao}/${id}`)
}
