import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, naoEhFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { naData } from '@/data/passado/passado'
import { presencaDoTurno } from '../agenda/turno'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoValiaEm } from '../jornada/lotacao'
import { lotacoesVividas } from '../jornada/lotacoesVividas'
import type { Extra, Lotacao, Posto, Turno, ValorDoExtraNaTabela } from '../tipos'
import { normalizarFuncaoDoExtra, valorDoExtra } from './valorDoExtra'

const tiradoDepoisDoEnvio = ({ status, alertaDepoisDoEnvio }: Extra): boolean =>
  status === 'enviado' && !!alertaDepoisDoEnvio?.texto.startsWith(RETIRADO)

/** Quem se escalou no posto errado passa ao certo, e a diária que já foi para pagamento é a do mesmo trabalho. */
export function avisoDeJaPaga(doDia: readonly Extra[]): Extra['alertaDepoisDoEnvio'] {
  const paga = doDia.find(tiradoDepoisDoEnvio)
  return paga
    ? {
        texto: `A diária deste dia noutro posto, ${paga.postoNome || 'sem nome'}, já foi para pagamento, e a pessoa saiu de lá: confira com o financeiro antes de pagar também esta.`,
      }
    : null
}

interface DeQuemTrabalha {
  pessoa?: Pick<Funcionario, 'nome' | 'cargo' | 'vinculo' | 'tipoJornada' | 'anteriores'> | null
  escalas: readonly Lotacao[]
  /** A diária deste turno que já se lançou. */
  extra?: Extra | null
}

export interface LancamentoDoExtra extends DeQuemTrabalha {
  /** Nulo: saiu da escala. */
  turno: Turno | null
  posto?: Pick<Posto, 'nome' | 'clienteId' | 'anteriores'> | null
  tabela: readonly ValorDoExtraNaTabela[]
  /** Por que a pessoa não veio, e não há sinal de que tenha vindo. */
  ausencia?: keyof typeof DE_QUEM_NAO_VEIO | null
  /** Diz-se que já tinha saído do posto, e nada prova que lá tenha estado: num sem relógio, o que aceitou pode tê-lo feito. */
  foraDoPosto?: boolean
}

const RETIRADO = 'O turno foi tirado da escala'
const RECUSADO = 'O turno foi recusado ou a pessoa faltou'
const SEM_DIARIA = 'O turno deixou de ser pago como diária'
const OUTRA_FUNCAO = 'A função do turno mudou'
const FORA_DO_POSTO = 'O último dia da pessoa no posto ficou marcado para antes do turno'
const ADMITIDO = 'A admissão passou a incluir este dia, que a folha também paga,'
/** Estes desfazem-se sozinhos, e a pessoa volta ao valor combinado. */
const DE_QUEM_NAO_VEIO = {
  saiu: 'A saída da pessoa ficou marcada para antes do turno',
  'antes-de-entrar': 'A admissão da pessoa ficou marcada para depois do turno',
  'noutro-posto': 'A pessoa estava noutro posto neste dia',
  ausente: 'A pessoa tem uma ausência lançada neste dia',
  zerada: 'A escala da pessoa está zerada neste dia',
  desativado: 'O posto está desativado neste dia',
  feriado: 'O posto fecha neste feriado',
  faltou: 'A central lançou a falta da pessoa',
  desmentida: 'A batida que dizia esta cobertura foi desconsiderada',
  'do-seu-emprego': 'O dia, que a folha paga, passou a ser do emprego da pessoa neste posto',
}
export const canceladoPorNaoVir = ({ status, motivoDoCancelamento }: Extra): boolean =>
  status === 'cancelado' && Object.values(DE_QUEM_NAO_VEIO).includes(motivoDoCancelamento ?? '')

const alerta = (oQueHouve: string) => ({
  texto: `${oQueHouve} depois do envio para pagamento. O valor não mudou: confira com o financeiro.`,
})

type DiaNoPosto = Pick<Turno, 'funcionarioId' | 'postoId' | 'data' | 'origem' | 'vinculo'>

const lotacoesDoTurno = ({ postoId, data, origem }: DiaNoPosto, escalas: readonly Lotacao[]): Lotacao[] =>
  lotacoesVividas(escalas)
    .filter(lotacao => lotacaoValiaEm(lotacao, data) && (origem === 'avulso' || lotacao.postoId === postoId))
    .map(lotacao => ({ ...jornadaNaData(lotacao, data), status: 'Ativo' }))

/** No posto do seu emprego, só trabalha por diária quem também lá tem essa escala, e nas suas folgas. */
function ehDoSeuEmprego(turno: DiaNoPosto, escalas: readonly Lotacao[]): boolean {
  if (turno.origem === 'avulso') return false
  const noPosto = lotacoesDoTurno(turno, escalas)
  const empregos = noPosto.filter(naoEhFreelancer)
  return empregos.length === noPosto.length
    ? empregos.length > 0
    : empregos.some(lotacao => !folgaNaData(lotacao, turno.data, false))
}

/**
 * Um empregado também pode trabalhar por diária, mas só desde que tem essa escala: o que fez antes já lho pagou a folha, e os dias
 * do seu emprego também.
 */
const trabalhavaPorDiaria = (turno: DiaNoPosto, escalas: readonly Lotacao[]): boolean =>
  temEscalaDeFreelancer(turno.funcionarioId, lotacoesDoTurno(turno, escalas)) && !ehDoSeuEmprego(turno, escalas)

/**
 * É a ficha que diz quem é empregado: escrever "freelancer" no turno não tira o aviso. Mas a diária já lançada continua a ser
 * o que era quando a pessoa, ou quem ficou com a ficha dela, passa depois a ser empregada.
 */
export function ehDiarista(turno: DiaNoPosto, { pessoa, escalas, extra }: DeQuemTrabalha): boolean {
  if (!pessoa) return turno.vinculo === 'freelancer'
  const mudouAntes = pessoa.anteriores?.some(({ campo, ate }) => campo === 'vinculo' && ate < turno.data)
  if (extra && extra.status !== 'cancelado' && !mudouAntes) return extra.vinculo === 'freelancer'
  const noDia = naData(pessoa, turno.data)
  // Sem vínculo na ficha só a lotação o diz, e muitas vezes cadastra-se depois do primeiro dia.
  const temEscala = noDia.vinculo
    ? trabalhavaPorDiaria(turno, escalas)
    : temEscalaDeFreelancer(turno.funcionarioId, escalas) && !ehDoSeuEmprego(turno, escalas)
  return ehFreelancer(noDia) || temEscala
}

/** Quem recebeu a diária como freelancer, e cuja ficha diz agora que nesse dia era empregado, e mais nada. */
const foiAdmitido = (turno: DiaNoPosto, dela: DeQuemTrabalha): boolean =>
  dela.extra?.vinculo === 'freelancer' &&
  !!dela.pessoa &&
  !!naData(dela.pessoa, turno.data).vinculo &&
  !ehDiarista(turno, { ...dela, extra: null })

/** O freelancer lotado é publicado em todos os dias: desses, só é diária o que ele aceitou ou em que esteve. */
export const podeSerDiaria = (turno: Turno | null): boolean =>
  !!turno &&
  !turno.remanejoId &&
  (turno.origem === 'avulso' || turno.estado === 'confirmado' || !!turno.presencaManual || !!turno.veioAfinal)

export const foiRecusado = ({ estado, veioAfinal, coberturaDoRelogio }: Turno): boolean =>
  (estado === 'recusado' && !veioAfinal) || coberturaDoRelogio?.situacao === 'recusada'

/** Se nada o desfaz, a quem trabalha por diária paga-se. */
export const valeUmaDiaria = (turno: Turno): boolean => podeSerDiaria(turno) && !foiRecusado(turno)

export const lancadoComoDiaria = ({ origem, avisoClt, vinculo }: Turno): boolean =>
  origem === 'avulso' && (!!avisoClt || vinculo === 'freelancer')

/** Nulo quando se paga. */
export function porQueNaoSePaga(turno: Turno | null, dela: DeQuemTrabalha): string | null {
  if (!turno) return RETIRADO
  if (foiRecusado(turno)) return turno.respondidoPelaCentral ? DE_QUEM_NAO_VEIO.faltou : RECUSADO
  return podeSerDiaria(turno) && (lancadoComoDiaria(turno) || ehDiarista(turno, dela)) ? null : SEM_DIARIA
}

function descricao(turno: Turno, lancamento: LancamentoDoExtra) {
  const naoApareceu = presencaDoTurno(turno) === 'nao-apareceu'
  const { pessoa, posto, extra = null, foraDoPosto = false } = lancamento
  const diarista = ehDiarista(turno, lancamento)
  return {
    data: turno.data,
    funcionarioId: turno.funcionarioId,
    postoId: turno.postoId,
    horario: turno.horario ?? '',
    funcionarioNome: turno.funcionarioNome || pessoa?.nome || '',
    cobre: turno.cobre?.nome ? { nome: turno.cobre.nome } : null,
    lancadoPor: turno.publicadoPor ?? '',
    postoNome: posto?.nome ?? extra?.postoNome ?? '',
    clienteId: (posto && naData(posto, turno.data).clienteId) ?? extra?.clienteId ?? null,
    funcao: turno.funcao || extra?.funcao || pessoa?.cargo || '',
    vinculo: diarista ? 'freelancer' : 'clt',
    avisoClt: !diarista,
    ...((turno.confirmadoTarde || extra?.confirmadoTarde) && { confirmadoTarde: !!turno.confirmadoTarde }),
    ...((naoApareceu || extra?.naoApareceu) && { naoApareceu }),
    ...((foraDoPosto || extra?.foraDoPosto) && { foraDoPosto }),
  } satisfies Partial<Extra>
}

/** O valor da tabela de agora; o que o extra valia antes fica anotado. */
export function valorDeAgora(
  tabela: readonly ValorDoExtraNaTabela[],
  oQue: Pick<Extra, 'funcao' | 'postoId'>,
  anterior: Extra | null,
  motivo: string,
): Pick<Extra, 'valorCentavos' | 'origemDoValor' | 'status' | 'valorAnterior'> {
  const { valorCentavos, origem } = valorDoExtra(tabela, oQue)
  const mudou = anterior && anterior.valorCentavos !== valorCentavos
  return {
    valorCentavos,
    origemDoValor: origem,
    status: valorCentavos ? 'a_pagar' : 'sem_valor',
    ...(mudou && { valorAnterior: { valorCentavos: anterior.valorCentavos, motivo } }),
  }
}

/** O que gravar no extra para que ele diga o que o turno diz agora; repetir dá sempre o mesmo. */
export function extraDoTurno(lancamento: LancamentoDoExtra): Partial<Extra> | null {
  const { turno, extra = null, tabela, ausencia } = lancamento
  const semDireito = porQueNaoSePaga(turno, lancamento)
  const naoSePaga = semDireito ?? (ausencia ? DE_QUEM_NAO_VEIO[ausencia] : null)
  if (naoSePaga && (extra || semDireito)) {
    if (extra?.status === 'enviado') return { alertaDepoisDoEnvio: alerta(naoSePaga) }
    return extra && { status: 'cancelado', motivoDoCancelamento: naoSePaga }
  }
  const campos = { ...descricao(turno!, lancamento), motivoDoCancelamento: naoSePaga }
  // Escalado já com uma ausência: guarda-se cancelado, ou ninguém o acharia quando ela se tira, ou a pessoa afinal vem.
  if (naoSePaga) return { ...campos, ...valorDeAgora(tabela, campos, null, ''), status: 'cancelado' }
  const mesmaFuncao = normalizarFuncaoDoExtra(extra?.funcao) === normalizarFuncaoDoExtra(campos.funcao)
  if (extra?.status === 'enviado') {
    // Quem o enviou já o sabendo, já o conferiu.
    const saiuDepois = lancamento.foraDoPosto && !extra.foraDoPosto
    const porConferir = !mesmaFuncao ? OUTRA_FUNCAO : saiuDepois ? FORA_DO_POSTO : null
    const oQueHouve = foiAdmitido(turno!, lancamento) ? ADMITIDO : porConferir
    // As horas seguem as do turno: são as que a folha não paga.
    return { horario: campos.horario, alertaDepoisDoEnvio: oQueHouve && alerta(oQueHouve) }
  }
  // Quem recusa e volta atrás, ou afinal vem, fica com o valor combinado; o turno tirado e lançado de novo é outro.
  const relancado =
    extra?.status === 'cancelado' && extra.motivoDoCancelamento !== RECUSADO && !canceladoPorNaoVir(extra)
  if (extra?.valorCentavos && mesmaFuncao && !relancado) return { ...campos, status: 'a_pagar' }
  return { ...campos, ...valorDeAgora(tabela, campos, extra, mesmaFuncao ? 'Lançado de novo' : OUTRA_FUNCAO) }
}
