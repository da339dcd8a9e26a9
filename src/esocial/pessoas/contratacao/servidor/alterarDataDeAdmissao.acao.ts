/*
 * Corrects an admission date by sending a new version of the accepted admission with other dates,
 * not by editing the one already sent. The planning step reads the person and the company's
 * closings and hands the plan on, together with the ficha and the company it was made from. The
 * executing step builds the new version, rehearses it, asks for the exclusions and only then
 * queues it.
 */
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { contratoDaEntrada, diaRetratadoNaAdmissao } from '../../../admissao/contrato'
import { ensaiarEvento } from '../../../eventos/servidor/montarEvento'
import { novoEvento, versaoSeguinte } from '../../../eventos/servidor/rascunhos'
import { corrigirNoGoverno, excluirEmOrdem, porNaFila } from '../../servidor/corrigirNoGoverno'
import { lerFechamentos, lerPessoa, pedidoComMotivo } from '../../servidor/daPessoa'
import type { EventoDaPessoa } from '../../vinculo'
import { planoDaDataDeAdmissao } from '../planos'

/** Só as datas mudam: o resto da admissão fica como o governo a aceitou. */
function comOutrasDatas(aceita: EventoDaPessoa, { dtAdm, dtTerm, cadIni }: ReturnType<typeof contratoDaEntrada>) {
  // An event without chave lends its own id to the chain, and one without versao counts as 1, so
  // its correction becomes version 2.
  const { id, codigo, ambiente, empresaId, referencia, rotulo, entrada, chave = id, versao = 1 } = aceita
  // The end date changes only where the accepted contract had one and the new contract brings one;
  // otherwise the old value stays.
  const contrato = { ...entrada?.contrato, dtAdm, cadIni, ...(!!entrada?.contrato?.dtTerm && dtTerm && { dtTerm }) }
  return {
    ...novoEvento(codigo),
    ...versaoSeguinte(codigo, aceita),
    ambiente,
    empresaId,
    referencia,
    rotulo,
    chave,
    competencia: entrada?.sucessao ? aceita.competencia : dtAdm.slice(0, 7),
    entrada: { ...entrada, contrato },
    versao: versao + 1,
    // Aceita ela, vê-se o que mais se corrigiu do começo do contrato.
    fichaMudou: true,
  }
}

export default acaoDoEsocial({
  entrada: pedidoComMotivo,
  executar: ({ motivo, ...pedido }, contexto) =>
    corrigirNoGoverno(contexto, {
      motivo,
      async planejar(mesa) {
        const pessoa = { ...(await lerPessoa(mesa, pedido)), fechamentos: await lerFechamentos(mesa, pedido.empresaId) }
        return { ...planoDaDataDeAdmissao(pessoa), ficha: pessoa.ficha, empresa: pessoa.empresa }
      },
      async executar(mesa, { ficha, empresa, admissao, excluir }) {
        const retificacao = comOutrasDatas(
          admissao!.evento,
          contratoDaEntrada(ficha, { empresa }, diaRetratadoNaAdmissao(ficha, empresa)),
        )
        // Rehearsed before any exclusion is asked for: if this throws, nothing has been excluded
        // or queued yet.
        const avisos = await ensaiarEvento(retificacao, empresa)
        const exclusoes = await excluirEmOrdem(mesa, excluir, motivo)
        // Has to come after excluirEmOrdem, whose result becomes dependeDe.
        await porNaFila(mesa, { ...retificacao, avisos, motivo, dependeDe: exclusoes })
        mesa.anotar('alterarDataDeAdmissao', empresa.id, `${ficha.nome}: ${motivo}`)
        return { exclusoes }
      },
    }),
})
