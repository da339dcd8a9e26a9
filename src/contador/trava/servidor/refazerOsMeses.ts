/*
 * Brings past months up to date in the companies touched by a publication or an undoing. It
 * selects the values newer than the given sequence and lets mesesPorRefazer decide which dated
 * writes each remembered field needs.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import { marcaDoAmbiente } from '@/data/contador/servidor/publicados'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { CAMPOS_COM_MESES, mesesPorRefazer } from '../mesesDaEmpresa'
import type { RegistroGerenciado } from '../traducoes'
import { gravarCampos } from './registrosDaCentral'

/** Os meses que passaram, nas empresas de que se publicou ou desfez alguma coisa depois de `desdeSeq`. */
export async function refazerOsMeses(banco: Banco, orgId: string, desdeSeq: number): Promise<void> {
  if (!(await marcaDoAmbiente(banco, orgId)).acesso) return
  const valores = await banco.buscar<ValorDoContador>(`orgs/${orgId}/${VALORES}`)
  // An undoing counts as news as well: a value published at 3 and undone at 9 gives 9, which
  // passes a desdeSeq of 8.
  const mudaram = valores.filter(({ seq, desfeitoNaSeq = 0 }) => Math.max(seq, desfeitoNaSeq) > desdeSeq)
  for (const id of new Set(mudaram.map(({ empresaId }) => empresaId))) {
    const caminho = `orgs/${orgId}/empresas/${id}` as const
    const empresa = await banco.ler<RegistroGerenciado>(caminho)
    for (const entrada of empresa ? CAMPOS_COM_MESES : [])
      for (const { desde, valor } of mesesPorRefazer(empresa!, entrada, valores, mudaram, hoje())) {
        // Each date goes in its own batch, awaited in order, because a write carries a single
        // valeDesde.
        const lote = banco.lote()
        gravarCampos(lote, caminho, { valeDesde: desde, [entrada.campo]: valor })
        await banco.semGuardas().escrever(lote)
      }
  }
}
