import { somar } from '../../comum/valores'
import type { Banco, Lote } from '../banco'
import { type ArquivoGuardado, GUARDADOS } from './guardado'

/** De quem é o espaço que o arquivo ocupa, e em que ele foi gasto. */
export type ClassificarArquivo = (caminho: string) => { orgId: string | null; categoria: string }

/** Soma à conta do ambiente no mesmo commit que muda o arquivo: as duas coisas valem juntas ou nenhuma. */
export function contarNoEspaco(
  lote: Lote,
  { orgId, categoria }: ReturnType<ClassificarArquivo>,
  bytes: number,
  arquivos: number,
): void {
  if (!orgId) return
  lote.mesclar(`espaco_uso/${orgId}`, {
    usadoBytes: somar(bytes),
    arquivos: somar(arquivos),
    categorias: { [categoria]: { bytes: somar(bytes), arquivos: somar(arquivos) } },
    atualizadoEm: new Date().toISOString(),
  })
}

async function contarTudo(banco: Banco, orgId: string, classificar: ClassificarArquivo) {
  const categorias: Record<string, { bytes: number; arquivos: number }> = {}
  for await (const pagina of banco.paginas<ArquivoGuardado>(`orgs/${orgId}/${GUARDADOS}`))
    for (const { caminho, tamanho } of pagina) {
      const { categoria } = classificar(caminho)
      const { bytes, arquivos } = categorias[categoria] ?? { bytes: 0, arquivos: 0 }
      categorias[categoria] = { bytes: bytes + tamanho, arquivos: arquivos + 1 }
    }
  return categorias
}

/** Refaz a conta do ambiente a partir dos arquivos que ele tem; um envio no meio faz contar de novo. */
export const recontarEspaco = (banco: Banco, orgId: string, classificar: ClassificarArquivo): Promise<void> =>
  banco.transacao(async t => {
    const uso = `espaco_uso/${orgId}`
    await t.ler(uso)
    const categorias = await contarTudo(banco, orgId, classificar)
    const somas = Object.values(categorias)
    const agora = new Date().toISOString()
    t.gravar(uso, {
      usadoBytes: somas.reduce((total, s) => total + s.bytes, 0),
      arquivos: somas.reduce((total, s) => total + s.arquivos, 0),
      categorias,
      recontadoEm: agora,
      atualizadoEm: agora,
    })
  })
