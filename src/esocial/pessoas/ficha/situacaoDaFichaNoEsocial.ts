/*
 * Decides from a person's events what their record may do in eSocial, a new admission, an
 * alteration or just viewing, and writes the sentence that explains it. The events are first
 * narrowed to the current environment, so tests and production do not mix. Then the cases are
 * tried in a fixed order and the first that fits answers; the helpers detail the wording for
 * people admitted, terminated or waiting. At the end, situacaoDaPessoaNoEsocial fills in the
 * inputs that come from the employee record.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import {
  aceitos,
  admissaoViva,
  desligamentoDaMatricula,
  doAmbiente,
  type EventoDaPessoa,
  estaACaminho,
  exclusoesDe,
  matriculaDoEvento,
} from '../vinculo'

interface Entrada {
  ambiente: AmbienteDoEsocial
  contratacaoCancelada?: boolean
  eventos: readonly EventoDaPessoa[]
  fichaDesligada?: boolean
  admissaoNoGovernoProducao?: boolean
}

export interface SituacaoDaFichaNoEsocial {
  modo: 'admissao' | 'alteracao' | 'ver'
  frase: string
}

const no = (modo: SituacaoDaFichaNoEsocial['modo'], frase: string): SituacaoDaFichaNoEsocial => ({ modo, frase })

function deQuemSaiu(admissao: EventoDaPessoa, eventos: readonly EventoDaPessoa[], fichaDesligada?: boolean) {
  const matricula = matriculaDoEvento(admissao)
  // The termination is looked up by the registration number of the accepted admission. When its
  // day is not found, the sentence simply goes without a date.
  const dia = desligamentoDaMatricula(eventos, matricula)?.entrada?.dtDeslig
  const em = dia ? ` em ${diaBr(dia)}` : ''
  const numero = matricula || '—'
  // The record itself tells the two cases apart. If it is also closed there, nothing is left to
  // send; if it is active, the person has come back and needs a new admission.
  return fichaDesligada
    ? no(
        'ver',
        `Desligada no eSocial${em} (matrícula ${numero}). Para corrigir o desligamento, use a Rescisão; para desfazê-lo, a aba Pessoas da Central do eSocial.`,
      )
    : no(
        'admissao',
        `O vínculo anterior (matrícula ${numero}) foi desligado no eSocial${em}. A volta é uma READMISSÃO: admissão nova, com MATRÍCULA NOVA na ficha (o governo não aceita reaproveitar a de quem saiu).`,
      )
}

function deQuemEstaAdmitida(admissao: EventoDaPessoa, eventos: readonly EventoDaPessoa[]) {
  const exclusoes = exclusoesDe(eventos, admissao.id)
  // A draft exclusion counts as under way, so no alteration is offered for an admission that is
  // about to disappear.
  if (exclusoes.some(exclusao => exclusao.situacao === 'rascunho' || estaACaminho(exclusao)))
    return no(
      'ver',
      'O CANCELAMENTO desta contratação está a caminho do governo: as exclusões (S-3000) saem uma de cada vez, a admissão por último. Quando o governo aceitar a da admissão, a ficha passa sozinha a "contratação cancelada" (na produção).',
    )
  // A refused exclusion leaves the admission standing: the mode remains 'alteracao', and the
  // refusal is only put in front of the sentence.
  const recusa = exclusoes.some(({ situacao }) => situacao === 'rejeitado')
    ? 'A exclusão desta admissão foi RECUSADA pelo governo — veja o motivo na Central do eSocial (a ficha não mudou). '
    : ''
  const dia = admissao.entrada?.contrato?.dtAdm
  return no(
    'alteracao',
    `${recusa}Admitida no eSocial${dia ? ` (admissão em ${diaBr(dia)})` : ''}. Mudou endereço, estado civil, salário, cargo ou jornada? Envie a alteração: o sistema compara com o último envio aceito e manda só o que mudou.`,
  )
}

function daAdmissaoEmAberto(abertas: readonly EventoDaPessoa[]): string {
  const recusadas = abertas.filter(({ situacao }) => situacao === 'rejeitado')
  // A draft takes precedence over a refusal, because it is the one waiting for someone's action in
  // the Central.
  if (abertas.some(({ situacao }) => situacao === 'rascunho'))
    return 'A admissão desta pessoa está em RASCUNHO na Central do eSocial: confira e aprove lá.'
  // This refusal is tested before the general one, since it did not come from the government: the
  // event was held back earlier and resending is not the advice.
  if (recusadas.some(({ ocorrencias }) => ocorrencias?.some(({ codigo }) => codigo === 'CONVIVENCIA')))
    return 'A admissão NÃO foi ao governo: esta empresa ainda manda o eSocial pelo sistema anterior, e a trava da convivência a segurou. Descarte-a na Central do eSocial (a admissão de verdade é a de lá) ou faça a virada.'
  return recusadas.length
    ? 'A admissão foi RECUSADA pelo governo: veja o motivo e reenvie pela Central do eSocial.'
    : 'A admissão está a caminho do governo — espere o retorno antes de mandar alterações.'
}

export function situacaoDaFichaNoEsocial({ ambiente, ...pessoa }: Entrada): SituacaoDaFichaNoEsocial {
  // The two cases that do not depend on events come first. Their mode is 'admissao', yet the
  // window offers nothing in them, because it stops on these same conditions.
  if (ambiente === 'desligado')
    return no('admissao', 'O eSocial desta empresa está desligado: ligue o ambiente na Central do eSocial para enviar.')
  if (pessoa.contratacaoCancelada)
    return no(
      'admissao',
      'Contratação CANCELADA: o governo aceitou a exclusão da admissão, e a pessoa saiu da folha, da escala, do relógio e dos benefícios (não é desligamento — sem rescisão nem S-2299). Se ela for contratada de verdade, um Admin usa "Desfazer o cancelamento" (no aviso vermelho dos Dados do eSocial da ficha) — não troque o status à mão — e depois a admissão vai de novo por aqui.',
    )
  // From here on only this environment's events count: an admission accepted in a test does not
  // make the person admitted in production.
  const eventos = doAmbiente(pessoa.eventos, ambiente)
  // The first is an admission still in force; the second is an accepted one, whether or not it has
  // ended. That is why viva has to be tested before encerrada.
  const [viva, [encerrada]] = [admissaoViva(eventos), aceitos(eventos, 'S-2200')]
  const abertas = eventos.filter(evento => evento.codigo === 'S-2200' && estaEmAberto(evento))
  if (viva) return deQuemEstaAdmitida(viva, eventos)
  // A rehired person has an ended admission and a new one open. The open one must win, so this
  // case is skipped and the answer comes from daAdmissaoEmAberto, with mode 'ver'.
  if (encerrada && !abertas.length) return deQuemSaiu(encerrada, eventos, pessoa.fichaDesligada)
  // An admission made by another system exists only in production, and it prevails even when an
  // S-2200 of ours is still open.
  if (ambiente === 'producao' && pessoa.admissaoNoGovernoProducao)
    return no(
      'alteracao',
      'A admissão foi feita pelo sistema anterior. Para mudanças de cadastro ou contrato, envie a alteração.',
    )
  if (abertas.length) return no('ver', daAdmissaoEmAberto(abertas))
  return no(
    'admissao',
    'Esta pessoa ainda não foi admitida no eSocial neste ambiente. O sistema monta a admissão (S-2200) com o que está na ficha e confere tudo antes.',
  )
}

/**
 * An exit date is enough to count as terminated, even while the record's status is still active.
 */
export const situacaoDaPessoaNoEsocial = ({
  ficha,
  ...resto
}: Pick<Entrada, 'ambiente' | 'eventos'> & { ficha: Funcionario }) =>
  situacaoDaFichaNoEsocial({
    ...resto,
    contratacaoCancelada: ficha.contratacaoCancelada,
    fichaDesligada: !estaAtiva(ficha) || !!dataDaSaida(ficha),
    admissaoNoGovernoProducao: !!ficha.esocial?.admissaoNoGoverno,
  })
