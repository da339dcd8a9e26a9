import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { recusarSeOutraTrabalha } from '@/cadastro/servidor/fichas'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { MENOR_MOTIVO_DE_DESFAZER, podeDesfazer } from '@/folha/rescisao/rescisaoConfirmada'
import { arquivarConfirmacao, lerConfirmacaoEmVigor } from './confirmacaoEmVigor'
import { devolverAEscalaEAoRelogio } from './escalaERelogio'
import { avisoDoQueFechouSemEla } from './fechadosSemEla'

export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: umId, motivo: z.string().trim().min(MENOR_MOTIVO_DE_DESFAZER).max(500) }),
  executar: ({ funcionarioId, motivo }, { ator, banco }) =>
    banco.transacao(async t => {
      const mesa = { ...abrirMesa(t, ator), funcionarioId }
      const emVigor = await lerConfirmacaoEmVigor(mesa)
      const { porque } = podeDesfazer(emVigor)
      if (porque) throw new RecusaDoEsocial(porque)
      await recusarSeOutraTrabalha(mesa, emVigor.ficha)
      const { fichaAntes, desligados, dtDeslig } = emVigor.rescisao!
      const porPagar = await avisoDoQueFechouSemEla(mesa, emVigor.ficha, dtDeslig)
      await arquivarConfirmacao(mesa, emVigor, motivo)
      mudarComData(mesa, 'funcionarios', emVigor.ficha, {
        status: fichaAntes.status ?? SITUACAO_ATIVO,
        desligamentoEm: fichaAntes.desligamentoEm ?? '',
        rescisaoId: '',
        motivoDesligamento: '',
      })
      return {
        avisos: [...(await devolverAEscalaEAoRelogio(mesa, desligados, { ultimoDia: dtDeslig })), ...porPagar],
      }
    }),
})
