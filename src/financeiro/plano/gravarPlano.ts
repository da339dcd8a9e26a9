import { bancoDeDados } from '@nuvem/cliente/banco'
import { CONTA } from '@/data/gravacao/dados'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { type CategoriaFinanceira, planoDeContasEfetivo, planoParaGuardar } from './planoDeContas'

/** De uma categoria que já existe, só o que muda; de uma nova, tudo. */
export type MudancaNoPlano = Partial<CategoriaFinanceira> & { id: string }

/** Aplica as mudanças ao plano como ele está no servidor: o que outra pessoa acabou de gravar não se perde. */
export async function gravarPlano(mudancas: readonly MudancaNoPlano[]): Promise<void> {
  const ref = docDoAmbiente('config', 'dp')
  await transacaoMedida(bancoDeDados, async t => {
    const { categoriasFinanceiras = [] } =
      (await t.get(ref)).data<{ categoriasFinanceiras?: CategoriaFinanceira[] }>() ?? {}
    const plano = new Map(planoDeContasEfetivo(categoriasFinanceiras).map(categoria => [categoria.id, categoria]))
    for (const mudanca of mudancas) plano.set(mudanca.id, { ...plano.get(mudanca.id)!, ...mudanca })
    t.set(ref, { categoriasFinanceiras: planoParaGuardar([...plano.values()]) }, { merge: true, ...CONTA })
  })
}
