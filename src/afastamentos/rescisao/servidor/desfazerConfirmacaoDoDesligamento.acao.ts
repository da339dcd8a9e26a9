/*
 * Undoes a confirmed dismissal in one transaction: it checks that this is still allowed, archives
 * the confirmation with its bills, restores the record, and gives back the schedule and the clock.
 * The answer is a list of notices about what the user still has to settle by hand.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { recusarSeOutraTrabalha } from '@/cadastro/servidor/fichas'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { MENOR_MOTIVO_DE_DESFAZER, podeDesfazer, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { arquivarConfirmacao, lerConfirmacaoEmVigor } from './confirmacaoEmVigor'
import { devolverAEscalaEAoRelogio } from './escalaERelogio'
import { avisoDoQueFechouSemEla } from './fechadosSemEla'

/** Num mês depois da saída só se lança o que o termo leva, quase sempre os dias pagos a mais: quem afinal ficou não os deve. */
const avisosDoQueVoltaAFolha = ({ origem }: Rescisao): string[] =>
  (origem.calculo.lancadosDepois ?? [])
    .filter(({ natureza }) => natureza === 'descontoAvulso')
    .map(
      ({ descricao, valorCentavos }) =>
        `O desconto de ${formatarCentavos(valorCentavos)} (${descricao}), que o termo levava, passa a sair da folha: se era de dias depois da saída, cancele-o.`,
    )

/**
 * The reason is trimmed before its length is measured, so spaces do not count.
 */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: umId, motivo: z.string().trim().min(MENOR_MOTIVO_DE_DESFAZER).max(500) }),
  executar: ({ funcionarioId, motivo }, { ator, banco }) =>
    banco.transacao(async t => {
      const mesa = { ...abrirMesa(t, ator), funcionarioId }
      const emVigor = await lerConfirmacaoEmVigor(mesa)
      const { porque } = podeDesfazer(emVigor)
      if (porque) throw new RecusaDoEsocial(porque)
      // Stops the undo when another record would clash with this one being active again.
      await recusarSeOutraTrabalha(mesa, emVigor.ficha)
      // The assertion relies on `podeDesfazer` giving a reason whenever there is no rescission.
      const { fichaAntes, desligados, dtDeslig } = emVigor.rescisao!
      const porPagar = await avisoDoQueFechouSemEla(mesa, emVigor.ficha, dtDeslig)
      await arquivarConfirmacao(mesa, emVigor, motivo)
      // Puts back what the record said before the confirmation; a missing status becomes active
      // and a missing date an empty string.
      mudarComData(mesa, 'funcionarios', emVigor.ficha, {
        status: fichaAntes.status ?? SITUACAO_ATIVO,
        desligamentoEm: fichaAntes.desligamentoEm ?? '',
        rescisaoId: '',
        motivoDesligamento: '',
      })
      // Schedule and clock are given back while this list is being built, still inside the
      // transaction.
      return {
        avisos: [
          ...(await devolverAEscalaEAoRelogio(mesa, desligados, { ultimoDia: dtDeslig })),
          ...porPagar,
          ...avisosDoQueVoltaAFolha(emVigor.rescisao!),
        ],
      }
    }),
})
