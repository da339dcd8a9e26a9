/*
 * Generates the bank file for the diárias of a night, for those who may both see values and edit.
 * It reads the receipt rule, then runs gerarRemessa under chave and names the record after the
 * nights found. While the receipt applies this route refuses, and gerarRemessaDeDiarias has no
 * such block.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { BLOQUEIO_DA_REMESSA_PELO_RECIBO } from '../../recibo/chaveDoRecibo'
import { DIARIAS_POR_ARQUIVO, nomeDaNoiteNaRemessa } from '../elegibilidade'
import { CONFIRMADO, gerarRemessa, lerRegraDoRecibo } from './gerarRemessa'

/** As diárias de uma noite. */
export default funcao({
  entrada: z.object({
    /** A mesma, repetida, traz o arquivo que já saiu. */
    chave: z.string().max(100),
    presencaIds: z.array(umId).min(1).max(DIARIAS_POR_ARQUIVO),
    contaQuePaga: z.string().max(200),
    dataPagamento: z.string().max(10),
    totalVistoCentavos: z.int(),
    ...CONFIRMADO,
  }),
  quem: ator => veValores(ator) && atorPode(ator, 'editar'),
  async executar({ chave, ...pedido }, contexto) {
    const { banco, ator } = contexto
    const regra = await lerRegraDoRecibo(banco, ator.orgId)
    return contexto.umaVez(chave, async t => {
      recusarSe(regra.aplica && BLOQUEIO_DA_REMESSA_PELO_RECIBO)
      return gerarRemessa(t, contexto, regra, {
        ...pedido,
        // Nights are counted by id and names separately: two nights with the same name give that
        // name once and a null eventoId. Joined names are cut at 300 characters.
        nomear(presencas) {
          const noites = new Set(presencas.map(({ eventoId }) => eventoId))
          const nomes = [...new Set(presencas.map(nomeDaNoiteNaRemessa))]
          return { eventoId: noites.size === 1 ? [...noites][0]! : null, eventoNome: nomes.join(', ').slice(0, 300) }
        },
      })
    })
  },
})
