/*
 * Opens a new contract on the record of someone who has left, and can undo that while nothing has
 * happened under it. Both directions go through naFicha, which reads the record inside a
 * transaction, so refusals and writes stand or fall together. Readmission first checks, then
 * closes what would leak from the old contract, and finally stores the old values in
 * antesDaReadmissao. The undo depends on that snapshot: it writes the values back and removes it.
 * Recurring payroll entries carry a small snapshot of their own, under the same field name.
 */
import type { CamposDe } from '@nuvem/comum/colecoes'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import {
  type MesaDaSaida,
  NADA_DESLIGADO,
  tirarDaEscalaEDoRelogio,
} from '@/afastamentos/rescisao/servidor/escalaERelogio'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { semIndefinidos } from '@/data/gravacao/dados'
import { abrirMesa, type MesaDeAlguem, mudarComData, mudarNaMesa } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { pagaODia } from '@/escalas/extras/extra'
import type { EscalaZerada, Extra } from '@/escalas/tipos'
import { COLECOES_DO_ESOCIAL } from '@/esocial/eventos/colecoes'
import {
  admissaoViva,
  doAmbiente,
  doEmpregador,
  type EventoDaPessoa,
  matriculaDoEvento,
  NO_GOVERNO_OU_A_CAMINHO,
} from '@/esocial/pessoas/vinculo'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { fimDaRepeticao, valeNoMes } from '@/folha/lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { camposDe, termoAtual } from '../contrato/termos'
import type { MudancaDeContrato } from '../contrato/tipos'
import { idsDoEmpregador } from '../empresas/mesmoEmpregador'
import { ambienteDoEsocial, type ConfigDoEsocial } from '../esocial/ambiente'
import { estaEmAberto, SITUACOES_PARADAS } from '../esocial/situacoes'
import { ADICIONAIS_DA_FUNCAO } from '../lembrados'
import { CANCELADA, periodoDasFerias } from '../prazos/periodosDasFerias'
import {
  type ContratoNovo,
  errosDaReadmissao,
  passamOsAdicionais,
  podeSerReadmitida,
  vinculoDeQuemVolta,
} from '../readmissao'
import { dataDaSaida, SITUACAO_ATIVO } from '../situacaoDaPessoa'
import type { AdesaoAOutroBeneficio, DescontoRecorrente, Empresa, EsocialDaFicha, Funcionario } from '../tipos'
import { APAGAR, caminhoDaFicha, lerFicha, recusarSeOutraTrabalha } from './fichas'

const DESLIGAMENTO_A_CAMINHO =
  'O desligamento anterior ainda não foi aceito pelo eSocial. Confirme o acerto de contas, e aprove o S-2299 na Central do eSocial, antes de readmitir.'

type MesaDaFicha = MesaDaSaida & MesaDeAlguem

/**
 * Reads through the transaction, so callers decide on the same state that they are about to
 * change.
 */
const dela = <T>({ t, raiz, funcionarioId }: MesaDaSaida, colecao: string): Promise<(T & { id: string })[]> =>
  t.buscar(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', funcionarioId]] })

/**
 * Events keep the person under referencia.funcionarioId, so the plain search in dela would not
 * find them.
 */
const eventosDela = ({ t, raiz, funcionarioId }: MesaDaSaida): Promise<EventoDaPessoa[]> =>
  t.buscar(`${raiz}/${COLECOES_DO_ESOCIAL.eventos}`, { filtros: [['referencia.funcionarioId', '==', funcionarioId]] })

/** O governo não aceita o contrato novo enquanto tiver o antigo em aberto. */
async function conferirOGoverno(mesa: MesaDaFicha, { empresaId }: Funcionario): Promise<void> {
  // Without a company on the record this is an empty value, and the check for a live admission
  // below is skipped.
  const config =
    empresaId && (await mesa.t.ler<ConfigDoEsocial>(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.config}/${empresaId}`))
  // The whole list of companies is needed to work out which ids belong to the same employer,
  // because an event may be filed under another of them.
  const empresas = await mesa.t.buscar<Empresa>(`${mesa.raiz}/empresas`, {})
  const eventos = doEmpregador(doAmbiente(await eventosDela(mesa), 'producao'), idsDoEmpregador(empresas, empresaId))
  // An open S-2299 in production blocks on its own. An admission still alive blocks only when the
  // company's configuration is in production too, so a company without one is not held back by it.
  const saidaACaminho = eventos.some(evento => evento.codigo === 'S-2299' && estaEmAberto(evento))
  if (saidaACaminho || (config && ambienteDoEsocial(config) === 'producao' && admissaoViva(eventos)))
    throw recusa(DESLIGAMENTO_A_CAMINHO)
}

/**
 * A gratificação e o empréstimo de todo mês eram do contrato que acabou: o que ainda valer no novo, lança-se de novo. Nulo, se o
 * lançamento não passava ao novo.
 */
export function fimDoQueRepetia(
  lancamento: LancamentoDaPrevia,
  saida: Dia,
  admissao: Dia,
  { agora, ator }: Pick<MesaDeAlguem, 'agora' | 'ator'>,
): Partial<LancamentoDaPrevia> | null {
  // Three conditions together: the entry repeats, it began no later than the exit month, and it is
  // still valid in the admission month. With an exit on 2026-02-04 and admission on 2026-05-10,
  // one repeating since 2025-11 is ended with 2026-05 as the month; one that began in 2026-03
  // gives null and is left alone.
  const mes = admissao.slice(0, 7)
  const passava = lancamento.recorrente && lancamento.competencia <= saida.slice(0, 7) && valeNoMes(lancamento, mes)
  return passava ? fimDaRepeticao(lancamento, mes, ator, agora) : null
}

async function encerrarOQueRepetia(mesa: MesaDaFicha, saida: Dia, admissao: Dia): Promise<void> {
  for (const lancamento of await dela<LancamentoDaPrevia>(mesa, 'lancamentos_previa')) {
    // The previous ate and encerradoAPartirDe are saved with null for a missing value, so that the
    // undo can write both back even where there was nothing.
    const fim = fimDoQueRepetia(lancamento, saida, admissao, mesa)
    if (fim)
      mudarNaMesa(mesa, 'lancamentos_previa', lancamento, {
        ...fim,
        motivoEncerramento: 'Readmissão',
        antesDaReadmissao: { ate: lancamento.ate ?? null, encerradoAPartirDe: lancamento.encerradoAPartirDe ?? null },
      })
    // O que uma readmissão mais antiga encerrou já não volta: só esta se desfaz.
    else if (lancamento.antesDaReadmissao)
      mudarNaMesa(mesa, 'lancamentos_previa', lancamento, { antesDaReadmissao: null })
  }
}

/**
 * The deduction stays in the list, switched off, and an empty entry passes through unchanged.
 */
const encerrado = (desconto: DescontoRecorrente): DescontoRecorrente => desconto && { ...desconto, ativo: false }

/** O plano a que se aderiu, e a autorização de o descontar, acabam com o contrato. */
const adesoesAte = (mes: Mes, adesoes: readonly AdesaoAOutroBeneficio[]): AdesaoAOutroBeneficio[] =>
  adesoes.flatMap(adesao => {
    // Months compare as text. With mes at 2026-02, an adhesion starting in 2026-03 is dropped, one
    // that ended in 2026-01 stays as it was, and one with no end, or a later one, is cut to
    // 2026-02.
    if (!adesao || adesao.de > mes) return []
    return adesao.ate && adesao.ate < mes ? adesao : { ...adesao, ate: mes }
  })

/** O que se lançou para o contrato que acabou, e ainda valeria no novo. */
async function encerrarOQueSobrou(mesa: MesaDaFicha, saida: Dia, admissao: Dia): Promise<void> {
  // Cancelled holidays are left out here once, for both the refusal and the cancelling below.
  const ferias = (await dela<Ferias>(mesa, 'ferias')).filter(({ status }) => status !== CANCELADA)
  const ausencias = await dela<Ocorrencia>(mesa, 'ocorrencias')
  const zeradas = await dela<EscalaZerada>(mesa, 'escalas_zeradas')
  // Each pair holds what was found and its last day, as ISO text. An absence takes the later of
  // its two dates, and a missing dataFim sorts first, so data wins. A zeroed schedule with no end
  // becomes '9999', which sorts after the admission day and so blocks. Paid holidays without a
  // period give '', which never blocks.
  const passam: [oQue: string, ate: Dia][] = [
    ...ferias.flatMap(uma =>
      uma.status === 'Paga' ? [['férias pagas', periodoDasFerias(uma)?.fim ?? ''] as [string, Dia]] : [],
    ),
    ...ausencias.flatMap(({ aprovacao, data, dataFim }) =>
      aprovacao === 'recusada' ? [] : [['uma ausência', [data, dataFim ?? ''].sort()[1]!] as [string, Dia]],
    ),
    ...zeradas.flatMap(({ canceladoEm, fim }) =>
      canceladoEm ? [] : [['escala zerada', fim || '9999'] as [string, Dia]],
    ),
  ]
  // Ending on the admission day itself already counts as overlap. With several, the message names
  // the first in list order: holidays, then absences, then zeroed schedules.
  const [primeiro] = passam.filter(([, ate]) => ate >= admissao)
  if (primeiro)
    throw recusa(
      `Ficou ${primeiro[0]} do contrato anterior ${primeiro[1] === '9999' ? 'sem dia de volta' : `até ${diaBr(primeiro[1])}`}. Encerre antes de readmitir, ou o novo contrato não se pagaria nesses dias.`,
    )
  // O acerto já indenizou os dias delas.
  for (const uma of ferias)
    if (uma.status !== 'Paga' && uma.inicio > saida) mudarComData(mesa, 'ferias', uma, { status: CANCELADA })
  // Reached only when nothing overlaps. The same saida and admissao decide which repeating entries
  // would otherwise continue into the new contract.
  await encerrarOQueRepetia(mesa, saida, admissao)
  await tirarDaEscalaEDoRelogio(mesa, NADA_DESLIGADO)
}

/** O começo do contrato novo: corrigir o salário, o cargo ou a jornada dele não mexe nos meses do anterior. */
function comecoDoContrato(
  antes: Funcionario,
  depois: Funcionario,
  saida: Dia,
  { uid, nome }: Ator,
): MudancaDeContrato[] {
  const termosDe = (ficha: Funcionario) => ({
    salarioCentavos: termoAtual(ficha, 'salarioCentavos'),
    cargo: termoAtual(ficha, 'cargo'),
    jornada: termoAtual(ficha, 'jornada'),
  })
  const [era, passaASer] = [termosDe(antes), termosDe(depois)]
  // A term is recorded if either side has a value. A salary going from 200000 to 0 is kept,
  // because leaving it out would let the old amount run on; a term empty on both sides is dropped.
  const campos = camposDe(passaASer).filter(campo => passaASer[campo] || era[campo])
  if (!campos.length) return []
  const so = (termos: typeof era) => Object.fromEntries(campos.map(campo => [campo, termos[campo]]))
  // The change counts from the day after the exit, not from the admission: leaving on 2026-02-04
  // gives 2026-02-05. The exit day keeps the old terms, and the gap between contracts already has
  // the new ones.
  return [
    {
      aPartirDe: somarDias(saida, 1),
      dtEf: null,
      muda: so(passaASer),
      antes: so(era),
      motivo: 'outro',
      motivoTexto: 'Readmissão',
      por: uid,
      porNome: nome,
      em: agoraEmISO(),
    },
  ]
}

function gravarFicha(
  { t, raiz, funcionarioId, ator }: MesaDaSaida,
  ficha: Funcionario,
  campos: CamposDe<'funcionarios'>,
  antesDaReadmissao: object,
  valeDesde: Dia,
) {
  // Both undefined and null become a removal, while '', 0 and [] are written as values.
  // Readmission uses undefined to clear a field, and the undo relies on null to remove one that
  // did not exist before.
  const gravados = Object.entries(campos).map(([campo, valor]) => [campo, valor ?? APAGAR])
  t.atualizar(`${raiz}/funcionarios/${funcionarioId}`, {
    ...(Object.fromEntries(gravados) as CamposDe<'funcionarios'>),
    antesDaReadmissao,
    atualizadoEm: new Date(),
    valeDesde,
  })
  // The trail receives the plain campos, not the converted ones, so the removal marker does not
  // end up in it. Without an ator nothing is noted.
  if (ator)
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'funcionarios',
      docId: funcionarioId,
      antes: ficha,
      depois: { ...ficha, ...campos },
    })
}

async function naFicha<R>(
  contexto: Contexto,
  funcionarioId: string,
  mudar: (mesa: MesaDaFicha, ficha: Funcionario) => Promise<R>,
): Promise<R> {
  const { ator, banco } = contexto
  // The result is not used. The record that counts is read again inside the transaction, so a
  // change made in between is seen.
  await lerFicha(contexto, funcionarioId)
  return banco.transacao(async (t: Transacao) => {
    const ficha = await t.ler<Funcionario>(caminhoDaFicha(ator.orgId, funcionarioId))
    if (!ficha) throw recusa('Esta ficha não existe mais.')
    // The mesa and the record passed on belong to this transaction; mudar must do its reads and
    // writes through them.
    return mudar({ ...abrirMesa(t, ator), funcionarioId }, ficha)
  })
}

/** Os meses do contrato que acabou continuam a ser da empresa em que ele foi. */
const passagemPara = (ficha: Funcionario, empresaId: string, saida: Dia): Partial<Funcionario> =>
  !ficha.empresaId || empresaId === ficha.empresaId
    ? { empresaId }
    : {
        empresaId,
        empresasAnteriores: [
          ...(ficha.empresasAnteriores ?? []),
          { transferenciaId: '', empresaId: ficha.empresaId, ate: saida.slice(0, 7), ultimoDia: saida },
        ],
      }

/**
 * The keys have to be present with undefined: that is what makes gravarFicha remove them, whereas
 * a missing key would leave the old allowance in place.
 */
const SEM_ADICIONAIS = Object.fromEntries(ADICIONAIS_DA_FUNCAO.map(adicional => [adicional, undefined]))

/** Sem o cargo, o salário ou a empresa, ficam os da ficha. */
type Readmissao = { fichaId: string; empresaId?: string; contato?: Pick<Funcionario, 'tel' | 'observacoes'> } & Pick<
  ContratoNovo,
  'admissao' | 'matricula'
> &
  Partial<ContratoNovo>

/** O contrato que acabou fica guardado na ficha, com o acerto dele; o novo começa sem nada do que era só dele. */
export async function readmitir(
  contexto: Contexto,
  { fichaId, admissao, matricula, empresaId, vinculo, contato, ...termos }: Readmissao,
) {
  // Checks the destination company, which is undefined when the person stays where they were.
  await conferirLimites(contexto, { empresa: empresaId })
  return naFicha(contexto, fichaId, async (mesa, ficha) => {
    // The defaults apply only to what was not sent: a salary of 0 in the request stays 0 and does
    // not fall back to the old one.
    const { cargo = ficha.cargo ?? '', salarioCentavos = ficha.salarioCentavos ?? 0 } = termos
    const novo = { admissao, matricula, cargo, salarioCentavos, vinculo: vinculo ?? vinculoDeQuemVolta(ficha) }
    if (!podeSerReadmitida(ficha, hoje()))
      throw recusa('Só se readmite quem já saiu, com o dia da admissão e o da saída na ficha.')
    const erro = primeiroErro(errosDaReadmissao(ficha, novo))
    if (erro) throw recusa(erro)
    // Looks beyond this record: someone may have come back already under another one with the same
    // CPF.
    await recusarSeOutraTrabalha(mesa, ficha)
    // The check above has already refused a record without an exit day, which is why this can be
    // taken as present.
    const saida = dataDaSaida(ficha)!
    // This step only reads; the next one starts to change other collections.
    await conferirOGoverno(mesa, ficha)
    await encerrarOQueSobrou(mesa, saida, novo.admissao)

    // What belonged to the old contract's registration is taken out, and the rest of the eSocial
    // data goes on to the new one. matriculaNoEsocial is named because it moves into the finished
    // contract below.
    const {
      admissaoNoGoverno: _,
      transferencia: __,
      dtOpcFGTS: ___,
      matriculaNoEsocial,
      ...esocial
    } = ficha.esocial ?? {}
    // Built from the record as it was, before campos clears the same fields. The conditional
    // spreads leave no key at all for a value the old contract did not have.
    const acabou = {
      admissao: ficha.admissao!,
      desligamentoEm: saida,
      matricula: ficha.matricula ?? '',
      ...(matriculaNoEsocial && { matriculaNoEsocial }),
      ...(ficha.rescisaoId && { rescisaoId: ficha.rescisaoId }),
      ...(ficha.feriasEmAbertoDesde && { feriasEmAbertoDesde: ficha.feriasEmAbertoDesde }),
      ...(ficha.diasDeFeriasEmAberto && { diasDeFeriasEmAberto: ficha.diasDeFeriasEmAberto }),
    }
    const { descontosRecorrentes, outrosBeneficios } = ficha
    // Fields set to '' or [] stay on the record as empty, and those set to undefined are removed
    // from it. The company changes only if one was sent; moving from norte to sul also adds norte
    // to empresasAnteriores, up to the exit day. What is not listed here, such as experienciaDias,
    // carries over.
    const campos = {
      ...novo,
      ...(!passamOsAdicionais(ficha.cargo, cargo) && SEM_ADICIONAIS),
      ...contato,
      ...(empresaId && passagemPara(ficha, empresaId, saida)),
      ...(descontosRecorrentes && { descontosRecorrentes: descontosRecorrentes.map(encerrado) }),
      ...(outrosBeneficios && { outrosBeneficios: adesoesAte(saida.slice(0, 7), outrosBeneficios) }),
      status: SITUACAO_ATIVO,
      desligamentoEm: '',
      rescisaoId: '',
      motivoDesligamento: '',
      transferenciaId: '',
      postoId: '',
      estabilidades: [],
      experienciaProrrogacaoDias: undefined,
      asoValidade: undefined,
      feriasEmAbertoDesde: undefined,
      diasDeFeriasEmAberto: undefined,
      esocial,
      contratosAnteriores: [...(ficha.contratosAnteriores ?? []), acabou],
    } satisfies Partial<Funcionario>
    const comeco = comecoDoContrato(ficha, { ...ficha, ...campos }, saida, mesa.ator)
    // Appended, so the changes of earlier contracts keep answering for their own dates.
    const vigenciasContratuais = [...(ficha.vigenciasContratuais ?? []), ...comeco]
    // O telefone novo da pessoa continua a ser o dela.
    const doContrato = Object.keys({ ...campos, vigenciasContratuais }).filter(
      campo => !Object.hasOwn({ ...contato }, campo),
    )
    const mexidos = doContrato as (keyof Funcionario)[]
    // Every touched field is saved with its old value, or null if it had none: matricula going
    // from '7' to '8' saves '7'. Fields being removed are included, since their keys exist in
    // campos. A field added to campos is therefore undone without further work.
    const antesDaReadmissao = Object.fromEntries(mexidos.map(campo => [campo, ficha[campo] ?? null]))
    // The snapshot replaces that of any earlier readmission, so only the latest can be undone.
    gravarFicha(mesa, ficha, { ...campos, vigenciasContratuais }, antesDaReadmissao, admissao)
    return { ok: true as const }
  })
}

/** Se a saída também se desfizer, o que repetia tem de continuar. */
async function devolverOQueRepetia(mesa: MesaDaSaida): Promise<void> {
  // Entries without a snapshot were not ended by this readmission, and stay as they are.
  for (const lancamento of await dela<LancamentoDaPrevia>(mesa, 'lancamentos_previa')) {
    const { antesDaReadmissao: antes } = lancamento
    if (antes)
      mudarNaMesa(mesa, 'lancamentos_previa', lancamento, {
        ...antes,
        antesDaReadmissao: null,
      })
  }
}

/** O que estes dados dizem da pessoa, e não do contrato: quem os corrigiu entretanto não perde a correção. */
const DA_PESSOA = [
  'nmSoc',
  'sexo',
  'racaCor',
  'grauInstr',
  'paisNascto',
  'paisNac',
  'codMunicNascto',
  'codMunicEndereco',
  'deficiencia',
  'dependentes',
] as const satisfies readonly (keyof EsocialDaFicha)[]

/** A ficha volta a ser a de quem saiu, como estava. */
export async function voltarAoContratoAnterior(mesa: MesaDaSaida, ficha: Funcionario): Promise<void> {
  // Performs no checks of its own: whoever calls it must have made sure that the readmission may
  // be undone and that antesDaReadmissao exists.
  await devolverOQueRepetia(mesa)
  await tirarDaEscalaEDoRelogio(mesa, NADA_DESLIGADO)
  const antes = ficha.antesDaReadmissao!
  const daPessoa = Object.fromEntries(DA_PESSOA.map(campo => [campo, ficha.esocial?.[campo]]))
  // Today's personal data goes over the saved block. One erased since is undefined here, so it
  // does not come back from the old values.
  const esocial = semIndefinidos({ ...antes.esocial, ...daPessoa })
  // The old status, exit day and list of contracts return with the snapshot, which is then
  // deleted. The last argument is the admission of the contract being undone, not that of the
  // restored one.
  gravarFicha(mesa, ficha, { ...antes, esocial }, APAGAR, ficha.admissao!)
}

const JA_TRABALHOU =
  'A pessoa já bateu o ponto, tem diárias ou está numa folha fechada deste contrato. Se ela saiu de novo, confirme o novo desligamento.'

/** A readmissão feita por engano, enquanto nada aconteceu no contrato novo. */
export const desfazerReadmissao = (contexto: Contexto, fichaId: string) =>
  naFicha(contexto, fichaId, async (mesa, ficha) => {
    const { t, raiz } = mesa
    // Readmission empties both ids, so one that is filled in was set afterwards, by a new exit or
    // a transfer, and the snapshot no longer describes the step just before.
    if (!ficha.antesDaReadmissao || ficha.rescisaoId || ficha.transferenciaId)
      throw recusa('Não há readmissão a desfazer nesta ficha.')
    // Events are matched by registration number, under either of the two places it may be kept.
    // This leaves the earlier contract's events out of both the refusal and the discarding below.
    const matriculas = [ficha.matricula, ficha.esocial?.matriculaNoEsocial]
    const eventos = (await eventosDela(mesa)).filter(evento => matriculas.includes(matriculaDoEvento(evento) ?? ''))
    if (eventos.some(e => e.ambiente === 'producao' && NO_GOVERNO_OU_A_CAMINHO.includes(e.situacao)))
      throw recusa(
        'A nova admissão já foi ao eSocial: cancele a contratação na Central do eSocial → Pessoas, e a ficha volta ao contrato anterior.',
      )
    // One document is enough to refuse, hence the limit of 1.
    const desde = (colecao: string, campo: string, dia: string) =>
      t.buscar(`${raiz}/${colecao}`, {
        filtros: [
          ['funcionarioId', '==', fichaId],
          [campo, '>=', dia],
        ],
        limite: 1,
      })
    // Clock records count from the admission day, but payroll lines are kept by month: an
    // admission on 2026-05-10 looks from 2026-05 onwards.
    const trabalhou = [
      ...(await desde('pontos', 'data', ficha.admissao!)),
      ...(await desde(FOLHA_COM_LINHAS.linhas, 'competencia', ficha.admissao!.slice(0, 7))),
    ]
    // Em nome de quem tinha saído, as diárias cancelavam-se.
    const diarias = (await dela<Extra>(mesa, 'extras')).filter(um => pagaODia(um) && um.data >= ficha.admissao!)
    if (trabalhou.length || diarias.length) throw recusa(JA_TRABALHOU)
    // Done only after every refusal has passed. Events in other situations are left untouched.
    for (const evento of eventos)
      if (SITUACOES_PARADAS.includes(evento.situacao))
        mudarComData(mesa, COLECOES_DO_ESOCIAL.eventos, { id: evento.id }, { situacao: 'descartado' })
    await voltarAoContratoAnterior(mesa, ficha)
    return { ok: true as const }
  })
