/*
 * Prepares the full S-2299 draft for a severance: refuses if an exclusion of that termination is
 * open, builds the base draft, adds what was paid in the month, and lists the rubric events it
 * must wait for. It also flags a person whose admission never reached the government. The order
 * matters in part: the rubrics in use are known only after both the payment and the month's
 * statements exist.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaEmAberto, SITUACOES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { admissaoPorGerar } from '../../../admissao/servidor/porContaPropria'
import { lerVinculo } from '../../../admissao/servidor/vinculo'
import type { LinhaDeTabelaDoEsocial } from '../../../empregador/lotacao'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import type { MesaDoEsocial } from '../../../eventos/servidor/mesa'
import { jaValiaEm } from '../../../mes/rubricasDoPeriodo'
import { eventosDaPessoa } from '../../servidor/daPessoa'
import { desligamentosAceitos, diaDoDesligamento, exclusoesDe } from '../../vinculo'
import { rascunhoDaRescisao } from '../rascunhoDoDesligamento'
import { demonstrativosDoMesDaSaida } from './demonstrativosDoMesDaSaida'

/** Excluído o desligamento, a correção dele iria como um novo, de quem já voltou ao quadro. */
async function conferirQueNaoSeExclui(mesa: MesaDoEsocial, ficha: Funcionario, dtDeslig: string, ambiente: string) {
  const eventos = await eventosDaPessoa(mesa, ficha.id)
  // Environment and day together single out the termination: someone who left twice has another
  // accepted one with another day.
  const aceito = desligamentosAceitos(eventos).find(
    evento => evento.ambiente === ambiente && diaDoDesligamento(evento) === dtDeslig,
  )
  // Any open exclusion blocks, including a draft not yet sent, which is why the message offers
  // discarding it.
  if (aceito && exclusoesDe(eventos, aceito.id).some(estaEmAberto))
    throw new RecusaDoEsocial(
      'Já se pediu ao governo que exclua este desligamento: descarte a exclusão na Central do eSocial, ou espere a resposta.',
    )
}

/** O S-2299 do termo, à espera das rubricas dele que ainda não chegaram ao governo. */
export async function prepararRescisao(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  deHoje: Empresa,
  termo: Rescisao['origem'],
) {
  // Company data is taken as of the day of the exit, so later changes to it do not reach the
  // event.
  const empresa = naData(deHoje, termo.dataDesligamento)
  const ambiente = await mesa.ambiente(empresa.id)
  // Comes first so that a refusal costs no further reading or building.
  await conferirQueNaoSeExclui(mesa, ficha, termo.dataDesligamento, ambiente)
  const daEmpresa = ['empresaId', '==', empresa.id] as const
  const tabelas = await mesa.buscar<LinhaDeTabelaDoEsocial>(COLECOES_DO_ESOCIAL.tabelas, [...daEmpresa])
  const rascunho = rascunhoDaRescisao(ficha, empresa, termo, tabelas, hoje())
  const doMes = await demonstrativosDoMesDaSaida(mesa, ficha, empresa, termo, tabelas)
  // The payment is present because this draft came from a severance; rubrics are gathered from it
  // and from each of the month's statements.
  const usadas = [rascunho.entrada.pagamento!, ...doMes].flatMap(({ itens }) => itens.map(({ codRubr }) => codRubr))
  const abertas = await mesa.eventos(
    [...daEmpresa],
    ['codigo', '==', 'S-1010'],
    ['situacao', 'in', [...SITUACOES_EM_ABERTO]],
  )
  // Keeps open inclusions of the same environment whose rubric is used here and already valid in
  // the month of the exit. If the draft uses codes 101 and 205 and the open inclusions are for 205
  // and 300, it waits for 205 alone.
  const dependeDe = abertas
    .filter(e => e.ambiente === ambiente && e.operacao === 'inclusao' && usadas.includes(e.referencia?.codRubr ?? ''))
    .filter(jaValiaEm(termo.dataDesligamento.slice(0, 7)))
    .map(({ id }) => id)
  // Looks for an admission still to be generated. With an exit on 2024-03-15, one dated 2024-05-01
  // is ignored and one dated 2022-01-10 counts, unless the link shows the person as admitted. An
  // admission without a day compares as empty text and counts as earlier.
  const admissao = await admissaoPorGerar(mesa, { id: ficha.id, empresaId: empresa.id }, ambiente)
  // A que falta a quem voltou depois é a do emprego novo; e de quem já está no governo, só falta corrigi-la.
  const semAdmissao =
    !!admissao &&
    (admissao.fato.dia ?? '') <= termo.dataDesligamento &&
    !(await lerVinculo(mesa, ficha, empresa.id, admissao.ambiente)).admitida
  // Both fields are added only when they have something to say; otherwise the entry stays as the
  // base draft made it.
  const entrada = { ...rascunho.entrada, ...(doMes.length > 0 && { doMes }), ...(semAdmissao && { semAdmissao }) }
  return { ...rascunho, entrada, dependeDe }
}
