/*
 * Reopens a closed month together with the closed months after it, in one transaction. Each of
 * them gets the same reopening entry and loses its stored depreciation, which the next closing
 * computes again. The lock then goes back to the month before the one asked for.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import {
  type FechamentoFinanceiro,
  fechaOFinanceiro,
  MESES_DE_UMA_VEZ,
  type Reabertura,
  recusaDoMotivo,
} from '../fechamentoDoMes'
import { lerTravaDoMes } from './travaDoMes'

export default funcao({
  entrada: z.object({ mes: z.string().refine(ehMes), motivo: z.string().trim().max(2_000) }),
  quem: fechaOFinanceiro,
  executar: ({ mes, motivo }, { banco, ator }) =>
    banco.transacao(async t => {
      recusarSe(recusaDoMotivo(motivo))
      const { fechadoAte, registroDe, mover } = await lerTravaDoMes(t, ator)
      // Months are compared as year-month text, which sorts in calendar order.
      if (mes > fechadoAte) throw recusa(`${mesBr(mes)} não está fechado.`)
      const meses = mesesEntre(mes, fechadoAte, MESES_DE_UMA_VEZ)
      // The list is capped, so it stops short of fechadoAte when the range is too long. Refusing
      // here avoids leaving later months closed after a reopened one.
      if (meses.at(-1) !== fechadoAte) throw recusa(`Reabrem-se até ${MESES_DE_UMA_VEZ} meses de uma vez.`)
      const por = ator.nome || ator.email || 'alguém'
      const reabertura: Reabertura = { por, porUid: ator.uid, em: agoraEmISO(), motivo }
      const registros = await Promise.all(meses.map(um => t.ler<FechamentoFinanceiro>(registroDe(um))))
      for (const [i, um] of meses.entries())
        t.mesclar(registroDe(um), {
          reaberturas: [...(registros[i]?.reaberturas ?? []), reabertura],
          depreciacao: new MarcaDeEscrita({ $m: 'apagar' }),
        })
      // With the lock at 2024-05, reopening 2024-03 touches March, April and May and leaves the
      // lock at 2024-02.
      return mover(mesAnterior(mes), motivo)
    }),
})
