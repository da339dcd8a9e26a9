/*
 * Removes a person from the stored 'funcionarios' answer inside the transaction it is handed. The
 * person's items are found in two ways, through the applications that tie an item to a
 * registration and through the CPF typed in the answer; the list is then rewritten without them
 * and their applications are deleted. Both reads happen before the first write.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Esquecimento } from '@/cadastro/servidor/esquecimentos'
import type { Funcionario } from '@/cadastro/tipos'
import { limparDocumento } from '@/data/texto/documento'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  caminhoDaResposta,
  type RespostaDaPergunta,
} from '../colecoes'

const PERGUNTA = 'funcionarios'

/** Quem se apaga do cadastro sai também do que o cliente respondeu na implantação, que fica fora do ambiente dele. */
async function sairDaImplantacao(
  t: Transacao,
  orgId: string,
  { id, cpf, juntouFichas = [] }: Pick<Funcionario, 'id' | 'cpf' | 'juntouFichas'>,
): Promise<void> {
  const caminho = caminhoDaResposta(orgId, PERGUNTA)
  const resposta = await t.ler<RespostaDaPergunta>(caminho)
  // Also ends here when the answer was erased and its valor is null.
  if (resposta?.valor?.forma !== 'lista') return
  const aplicacoes = await t.buscar<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, {
    filtros: [
      ['orgId', '==', orgId],
      ['perguntaId', '==', PERGUNTA],
    ],
  })
  // Registrations merged into this one count too, since an application may still point to an old
  // id.
  const fichas = new Set([id, ...juntouFichas])
  const documento = limparDocumento(cpf)
  const daFicha = new Set(aplicacoes.flatMap(({ item, registroId }) => (fichas.has(registroId) ? item : [])))
  // The check for a non-empty document keeps a person without CPF from matching items whose CPF is
  // blank.
  const ehDela = ({ _id, valores }: { _id: string; valores: Readonly<Record<string, unknown>> }) =>
    daFicha.has(_id) || (!!documento && limparDocumento(valores.cpf) === documento)
  const { itens } = resposta.valor
  const dela = new Set(itens.filter(ehDela).map(({ _id }) => _id))
  if (!dela.size) return
  const ficam = itens.filter(({ _id }) => !dela.has(_id))
  // An emptied list becomes null, not a list with no items. The version rises with the change:
  // removing one of three items at version 4 leaves two at version 5.
  t.atualizar(caminho, {
    valor: ficam.length ? { forma: 'lista', itens: ficam } : null,
    versao: resposta.versao + 1,
  })
  for (const aplicacao of aplicacoes)
    if (dela.has(aplicacao.item)) t.apagar(`${APLICACOES_DA_IMPLANTACAO}/${aplicacao.id}`)
}

export const esquecer: Esquecimento = { naTransacao: sairDaImplantacao }
