import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { fechaOFinanceiro, recusaDoFechamento } from '../fechamentoDoMes'
import { lerTravaDoMes } from './travaDoMes'

export default funcao({
  entrada: z.object({ mes: z.string().refine(ehMes) }),
  quem: fechaOFinanceiro,
  executar: ({ mes }, { banco, ator }) =>
    banco.transacao(async t => {
      const { fechadoAte, registroDe, mover } = await lerTravaDoMes(t, ator)
      recusarSe(recusaDoFechamento(mes, fechadoAte, hoje()))
      t.mesclar(registroDe(mes), { concluidoPor: ator.nome || ator.email || 'alguém', concluidoEm: hoje() })
      return mover(mes)
    }),
})
