import type { LugarDeAssinatura } from '@/data/pdf/paginas'
import type { CampoDeAssinatura, SignatarioDoPedido } from '../tipos'

/** A marca "assinatura_N" é da N-ésima pessoa da lista, seja qual for a ordem em que elas assinam. */
export const camposDasMarcas = (
  lugares: readonly LugarDeAssinatura[],
  documentoId: string,
  pessoas: readonly Pick<SignatarioDoPedido, 'id'>[],
  novoIdDeCampo: () => string,
): CampoDeAssinatura[] =>
  lugares.flatMap(({ marca, ...onde }): CampoDeAssinatura[] => {
    const pessoa = pessoas[Number(/^assinatura_(\d+)$/.exec(marca)?.[1]) - 1]
    if (!pessoa) return []
    return [
      {
        id: novoIdDeCampo(),
        signatarioId: pessoa.id,
        documentoId,
        tipo: 'assinatura',
        ...onde,
        rotulo: null,
        obrigatorio: true,
      },
    ]
  })
