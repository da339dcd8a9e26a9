/*
 * Decides whether a transfer between two companies may go ahead and writes the texts that explain
 * it. `examinarTransferencia` is the entry point: it derives the facts from the ficha, runs the
 * checks from companies to date to absences, and leaves the closed payroll for last, returning one
 * refusal or null. `resumoDaTransferencia` is separate and checks nothing; it describes the
 * outcome for a request already accepted. The functions work only on their arguments, with `hoje`
 * passed in, and ISO dates and months are compared as text.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { diaDaTransferencia } from '@/cadastro/contrato/empresaDeOrigem'
import { saoOMesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, type Mes, mesAnterior, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { comPontoFinal, primeiroNome } from '@/data/texto/basico'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { matriculaNoEsocial } from '../../admissao/contrato'
import { terminoInformado } from '../../afastamentos/entradaDoAfastamento'
import { DIAS_A_FRENTE_DO_DESLIGAMENTO, primeiroDiaDeEnvio } from '../desligamento/desligamento'
import type { EventoDaPessoa } from '../vinculo'

type EmpresaDoGrupo = Pick<Empresa, 'id' | 'nome' | 'cnpj' | 'ativo'> | null | undefined

interface Pretendida {
  ficha: Funcionario | null | undefined
  empresaOrigem: EmpresaDoGrupo
  empresaDestino: EmpresaDoGrupo
  pessoaSaiu: boolean
  rescisaoConfirmada: boolean
  ultimoDiaNaOrigem: Dia
  hoje: Dia
}

/**
 * Order matters: existence comes before the ids are read, and both CNPJs are validated before
 * being compared, so two blank ones are reported as invalid rather than as a duplicate
 * registration.
 */
function recusaDasEmpresas({ empresaOrigem: origem, empresaDestino: destino }: Pretendida): string | null {
  if (!origem) return 'A ficha não diz de qual empresa do grupo a pessoa é (Pessoas → ficha → Contrato).'
  if (!destino) return 'Escolha a empresa do grupo que vai receber a pessoa.'
  if (origem.id === destino.id) return 'A empresa escolhida é a mesma em que a pessoa já está.'
  if (destino.ativo === false) return 'A empresa escolhida foi desativada, e já não recebe ninguém.'
  if (!cnpjValido(origem.cnpj))
    return 'O CNPJ da empresa em que a pessoa está não é válido (Administração → Empresas): sem ele o governo não sabe de onde ela sai.'
  if (!cnpjValido(destino.cnpj))
    return 'O CNPJ da empresa de destino não é válido (Administração → Empresas): o eSocial pede os 14 algarismos com o dígito certo.'
  // Both are cleaned first so that the comparison does not depend on how each was typed. Different
  // ids with the same CNPJ are treated as one company registered twice.
  return limparDocumento(origem.cnpj) === limparDocumento(destino.cnpj)
    ? 'As duas empresas têm o mesmo CNPJ: é a mesma, cadastrada duas vezes.'
    : null
}

/**
 * A missing company gives false, which leads to the stricter path, with the matrícula and absence
 * checks.
 */
const ficaNoMesmoEmpregador = ({
  empresaOrigem,
  empresaDestino,
}: Pick<Pretendida, 'empresaOrigem' | 'empresaDestino'>) =>
  !!empresaOrigem && !!empresaDestino && saoOMesmoEmpregador(empresaOrigem, empresaDestino)

/**
 * The format check must stay first, since the comparisons after it only make sense between ISO
 * dates. The day of admission itself is accepted as the last day, as is the day of arrival by an
 * earlier transfer.
 */
function recusaDoDia(ficha: Funcionario, dia: Dia, hoje: Dia, ficaNoEmpregador: boolean) {
  const { admissao } = ficha
  if (!ehDiaIso(dia)) return 'Diga o último dia de trabalho na empresa de origem.'
  if (admissao && dia < admissao)
    return `O último dia na origem (${diaBr(dia)}) é antes da admissão (${diaBr(admissao)}).`
  const chegada = diaDaTransferencia(ficha)
  if (chegada && dia < chegada)
    return `A pessoa chegou a esta empresa em ${diaBr(chegada)} (transferência anterior): o último dia aqui não pode ser antes disso.`
  // The limit applies to both kinds of transfer; only the eSocial explanation is left out within
  // the same employer, where no desligamento is sent.
  const limite = DIAS_A_FRENTE_DO_DESLIGAMENTO
  const porque = ficaNoEmpregador ? '' : ` — o eSocial só aceita o desligamento até ${limite} dias à frente`
  // `primeiroDiaDeEnvio` gives the earliest day for sending. If that is today the transfer passes;
  // if it is tomorrow it is refused, and the message names that day.
  return primeiroDiaDeEnvio(dia) > hoje
    ? `O último dia na origem (${diaBr(dia)}) está a mais de ${limite} dias de hoje${porque}. Faça a transferência a partir de ${diaBr(primeiroDiaDeEnvio(dia))}.`
    : null
}

/**
 * Returns the first obstacle, or null when there is none. Companies are settled before
 * `ficaNoMesmoEmpregador` is asked, so its false then means two distinct employers, not a missing
 * one. The matrícula is demanded only in that case, because only there does a new admission have
 * to repeat it.
 */
export function conferirTransferencia(pretendida: Pretendida): string | null {
  const { ficha, pessoaSaiu, rescisaoConfirmada, ultimoDiaNaOrigem, hoje } = pretendida
  if (!ficha) return 'A ficha não foi encontrada.'
  const dasEmpresas = recusaDasEmpresas(pretendida)
  if (dasEmpresas) return dasEmpresas
  if (pessoaSaiu)
    return 'A pessoa já saiu (ou tem a saída marcada) na empresa em que está: transferência é de quem continua trabalhando.'
  const ficaNoEmpregador = ficaNoMesmoEmpregador(pretendida)
  if (!ficaNoEmpregador && !matriculaNoEsocial(ficha))
    return 'A ficha não tem matrícula: o governo confere a matrícula da empresa de origem, IDÊNTICA, na admissão do destino. Preencha a matrícula (Pessoas → ficha → Contrato) primeiro.'
  if (rescisaoConfirmada)
    return 'Esta pessoa tem um desligamento confirmado (rescisão gravada): desfaça a confirmação antes — transferência é sem rescisão.'
  return recusaDoDia(ficha, ultimoDiaNaOrigem, hoje, ficaNoEmpregador)
}

interface NoDia {
  dtTransf: Dia
  statusDaFicha?: string | null
  ferias: readonly Partial<Pick<Ferias, 'inicio' | 'fim' | 'status'>>[]
  afastamentos: readonly EventoDaPessoa[]
}

/**
 * Situations in which an absence event no longer counts for the person's state on the day.
 */
const SEM_EFEITO = ['descartado', 'excluido', 'substituido', 'rejeitado', 'cancelado']

/**
 * The ficha's status answers first, whatever the date; vacations and then S-2230 events are
 * searched only when it says neither. With an invalid date there is nothing to compare and the
 * answer is null.
 */
function comoEstaNoDia({ dtTransf, statusDaFicha, ferias, afastamentos }: NoDia): string | null {
  if (statusDaFicha === 'Afastado') return 'afastada (a ficha diz "Afastado")'
  if (statusDaFicha === 'Férias') return 'de férias (a ficha diz "Férias")'
  if (!ehDiaIso(dtTransf)) return null
  // Both ends are inclusive, and a missing end means still running. Vacation from 2024-05-01 to
  // 2024-05-15 covers a transfer on the 15th but not on the 16th, so the 15th can be the last day
  // at the origin.
  const cobre = (de?: Dia | null, ate?: Dia | null) => !!de && de <= dtTransf && (!ate || ate >= dtTransf)
  // A vacation without a status counts as valid; only one whose status contains "cancel", in
  // either case, is ignored.
  const gozo = ferias.find(({ status, inicio, fim }) => !/cancel/i.test(status ?? '') && cobre(inicio, fim))
  if (gozo) return `de férias (${diaBr(gozo.inicio)}${gozo.fim ? ` a ${diaBr(gozo.fim)}` : ''})`
  // The filtered list also goes to `terminoInformado`, so a discarded or rejected event cannot
  // supply the end of an absence that is still open.
  const dePe = afastamentos.filter(({ codigo, situacao }) => codigo === 'S-2230' && !SEM_EFEITO.includes(situacao))
  for (const evento of dePe) {
    const de = evento.entrada?.inicio?.dtIniAfast
    const ate = terminoInformado(evento, dePe)
    if (cobre(de, ate)) return `afastada desde ${diaBr(de)}${ate ? ` até ${diaBr(ate)}` : ', sem término informado'}`
  }
  return null
}

function afastamentoNoDiaDaTransferencia(noDia: NoDia): string | null {
  const como = comoEstaNoDia(noDia)
  return (
    como &&
    `A pessoa está ${como} no dia da transferência (${diaBr(noDia.dtTransf)}). Nesse caso a admissão na empresa de destino (S-2200) teria de levar o afastamento em curso, e o término viria depois pelo S-2230 (MOS, item 19.3) — este sistema ainda não monta o S-2200 com afastamento. Faça a transferência com o último dia depois do retorno.`
  )
}

export type FolhaComGente = Pick<FolhaFechada, 'empresaId' | 'competencia' | 'reabertaEm'> & {
  linhas: readonly { funcionarioId: string }[]
}

/** O primeiro mês, desde `primeiroMes`, que a empresa fechou com a pessoa. */
export const mesFechadoCom = (
  fechadas: readonly FolhaComGente[],
  empresaId: string | undefined,
  funcionarioId: string,
  primeiroMes: Mes,
): Mes | undefined =>
  fechadas
    .filter(folha => folha.empresaId === empresaId && !folha.reabertaEm && folha.competencia >= primeiroMes)
    .flatMap(({ competencia, linhas }) => (linhas.some(l => l.funcionarioId === funcionarioId) ? competencia : []))
    .sort()[0]

interface NaFolha {
  ultimoDiaNaOrigem: Dia
  nomeOrigem?: string
  nomeDestino?: string
  fechadas: readonly FolhaComGente[]
  empresaOrigemId?: string
  funcionarioId: string
}

/**
 * Works out which company pays each month and whether a closing stands in the way. An invalid date
 * returns nulls, leaving the complaint to `recusaDoDia`.
 */
function efeitoNaFolhaDaTransferencia({ ultimoDiaNaOrigem: dia, fechadas, ...quem }: NaFolha) {
  if (!ehDiaIso(dia)) return { primeiroMes: null, efeito: null, trava: null }
  const origem = quem.nomeOrigem || 'a empresa de origem'
  const destino = quem.nomeDestino || 'a empresa de destino'
  // The month of the first day at the destination. Last day 2024-05-15 gives 2024-05, so all of
  // May moves to the destination; 2024-05-31 gives 2024-06, so May stays whole with the origin.
  const primeiroMes = somarDias(dia, 1).slice(0, 7)
  const mes = competenciaPorExtenso(primeiroMes)
  const anterior = competenciaPorExtenso(mesAnterior(primeiroMes))
  // True only when the last day and the next one share a month, that is, when the transfer splits
  // the month.
  const efeito = dia.startsWith(primeiroMes)
    ? `A folha de ${mes} INTEIRA (inclusive os dias até ${diaBr(dia)}, trabalhados na origem) sai por ${destino}, e dali em diante também; até ${anterior} a folha é de ${origem}. O eSocial aceita a remuneração do mês da transferência por qualquer das duas.`
    : `Até ${anterior} (o último dia, ${diaBr(dia)}, fecha o mês) a folha é de ${origem}; de ${mes} em diante, de ${comPontoFinal(destino)}`
  // Também os meses seguintes: o que a origem pagou depois da saída o governo não aceita dela.
  const fechada = mesFechadoCom(fechadas, quem.empresaOrigemId, quem.funcionarioId, primeiroMes)
  const mesPago = fechada && competenciaPorExtenso(fechada)
  // Suggests the end of the closed month. With the last day on 2024-05-15 and June closed, the
  // suggestion is 2024-06-30; the search then starts in July and that closing no longer blocks.
  const trava = fechada
    ? `A folha de ${mesPago} de ${origem} já foi FECHADA com esta pessoa. Com a transferência no meio do mês, ${mesPago} inteiro passa para ${destino} — fechado lá e aberto aqui, sairia duas vezes. Reabra a folha de ${mesPago} em ${origem} antes (Pré-folha → Reabrir), ou ponha o último dia em ${diaBr(ultimoDiaDoMes(fechada))} para o mês ficar todo na origem.`
    : null
  return { primeiroMes, efeito, trava }
}

/**
 * The two omitted flags are derived from the ficha, so callers cannot pass values that contradict
 * it. Here the ficha is mandatory, unlike in `Pretendida`.
 */
type Examinada = Omit<Pretendida, 'pessoaSaiu' | 'rescisaoConfirmada'> &
  Pick<NoDia, 'ferias' | 'afastamentos'> & { ficha: Funcionario; fechadas: readonly FolhaComGente[] }

/** Todas as conferências, na mesma ordem na tela e no servidor. */
export function examinarTransferencia(pedido: Examinada) {
  const { ficha, empresaOrigem, empresaDestino, ultimoDiaNaOrigem } = pedido
  const { trava, ...naFolha } = efeitoNaFolhaDaTransferencia({
    ...pedido,
    nomeOrigem: empresaOrigem?.nome,
    nomeDestino: empresaDestino?.nome,
    empresaOrigemId: empresaOrigem?.id,
    funcionarioId: ficha.id,
  })
  // A recorded exit date is enough, even if the person still counts as active.
  const pessoaSaiu = !estaAtiva(ficha) || !!dataDaSaida(ficha)
  // The absence check runs only after the first one returns null, which guarantees a valid date
  // for `somarDias`. It is skipped within the same employer, where no S-2200 would have to carry
  // the absence.
  const recusa =
    conferirTransferencia({ ...pedido, pessoaSaiu, rescisaoConfirmada: !!ficha.rescisaoId }) ??
    (ficaNoMesmoEmpregador(pedido)
      ? null
      : afastamentoNoDiaDaTransferencia({
          ...pedido,
          dtTransf: somarDias(ultimoDiaNaOrigem, 1),
          statusDaFicha: ficha.status,
        }))
  // The closed payroll speaks last, and for matriz and filial too. `primeiroMes` and `efeito` are
  // returned even with a refusal, so a caller must look at `recusa` before presenting them as what
  // will happen.
  return { ...naFolha, recusa: recusa ?? trava }
}

interface Resumida {
  nome: string
  ultimoDiaNaOrigem: Dia
  nomeOrigem: string
  nomeDestino: string
  ambienteOrigem: AmbienteDoEsocial
  ambienteDestino: AmbienteDoEsocial
  mesmoEmpregador?: boolean
  /** O que se digitou na ficha passa à frente do que o lugar novo pediria. */
  cnpjDoSindicato?: string
}

export const MATRIZ_E_FILIAL = 'Matriz e filial são o mesmo empregador: não há desligamento nem admissão.'

/**
 * There is no entry for `desligado`: both lookups happen after that value has been ruled out, and
 * moving one ahead of its test would break the typing.
 */
const SUFIXOS = { producao: '', restrita: ' (no ambiente de teste do governo)', falso: ' (no ensaio)' }

/**
 * Expects a valid date, since it adds a day to it without checking. `la` is the environment of the
 * origin and `ca` that of the destination.
 */
export function resumoDaTransferencia({ nome, ultimoDiaNaOrigem, ...empresas }: Resumida): string[] {
  const { nomeOrigem: origem, nomeDestino: destino, ambienteOrigem: la, ambienteDestino: ca } = empresas
  const ultimo = diaBr(ultimoDiaNaOrigem)
  const primeiro = diaBr(somarDias(ultimoDiaNaOrigem, 1))
  const doSindicato = empresas.cnpjDoSindicato
    ? ['O sindicato da ficha continua o de antes: confira se é o do novo lugar.']
    : []
  const naFicha = `A ficha de ${primeiroNome(nome) || 'A pessoa'} passa para ${destino} a partir de ${primeiro}, com a MESMA admissão e a MESMA matrícula; nada de rescisão, aviso ou multa. A escala, o relógio e o rosto continuam como estão.`
  // Within one employer only the destination may have something to send, a contract change. With
  // it disconnected, the warning appears only if the origin was connected, since that is when the
  // person stops being reported; with both disconnected, neither line appears.
  if (empresas.mesmoEmpregador)
    return [
      naFicha,
      MATRIZ_E_FILIAL,
      ...(ca === 'desligado' && la !== 'desligado'
        ? [
            `${destino}: o eSocial desta empresa está desligado. Ligue-o na Central, ou o que mudar com a pessoa deixa de ir ao governo.`,
          ]
        : []),
      ...(ca === 'desligado'
        ? []
        : [`O novo local de trabalho vai numa alteração de contrato (S-2206) de ${primeiro}.`]),
      ...doSindicato,
    ]
  // Each side is described by its own environment. Both in `producao`: two drafts, the second
  // waiting for the first. `producao` and `restrita`: two drafts without the wait, plus the
  // warning to send them in order by hand. With one side disconnected, neither the wait nor the
  // warning appears.
  return [
    naFicha,
    la === 'desligado'
      ? `${origem}: o eSocial desta empresa está desligado — o desligamento por transferência (S-2299, motivo 11) não sai por aqui. Se ela manda o eSocial por outro sistema, mande por lá, com o último dia ${ultimo}.`
      : `1º — ${origem}: nasce o rascunho do desligamento por transferência (S-2299, motivo 11, último dia ${ultimo}, sem verbas, com o CNPJ de ${destino})${SUFIXOS[la]}.`,
    ca === 'desligado'
      ? `${destino}: o eSocial desta empresa está desligado — a admissão por transferência (S-2200 tipo 2) não sai por aqui.`
      : `2º — ${destino}: nasce o rascunho da admissão por transferência (S-2200 tipo 2, transferência em ${primeiro}, com a matrícula anterior idêntica)${SUFIXOS[ca]}${la === ca ? ', que ESPERA o aceite do S-2299 da origem' : ''}.`,
    ...(la !== 'desligado' && ca !== 'desligado' && la !== ca
      ? [
          'Atenção: as duas empresas estão em ambientes diferentes do eSocial — o sistema não consegue fazer a admissão esperar o desligamento. Mande o S-2299 da origem primeiro e só depois aprove o S-2200 do destino.',
        ]
      : []),
    'Os dois só vão ao governo depois de aprovados na Central (Pede ação). Prazo dos dois: dia 15 do mês seguinte.',
    ...doSindicato,
  ]
}
