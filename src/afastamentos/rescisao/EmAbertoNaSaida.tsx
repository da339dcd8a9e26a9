/*
 * Warns about amounts that this termination term leaves out or that still need someone's decision.
 * It changes nothing: each notice says what was found and where to enter it. The deciding point is
 * whether the exit month is closed: while open, what is owed can still be entered there and join
 * the term; once closed, payments go to a separate receipt. Unpaid hours have their own component
 * because they need further readings, whereas the other notices come from `acerto` and
 * `registros`, already at hand.
 */
import { useMemo } from 'react'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { emAberto, textosEmAberto } from '@/folha/lancamentos/emAberto'
import { travaDoMes } from '@/folha/lancamentos/travaDoMes'
import { horasDeDescansoEmFalta, horasEmFolga } from '@/folha/previa/conferencias/jornada'
import { useDiarias, useFolhasPagas, useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import type { Acerto } from './apurarAcerto'
import { domingoSePagaMais, minutosPorPagar, periodoDoBanco } from './horasPorPagar'
import type { RegistrosDoAcerto } from './registrosDoAcerto'

interface Props {
  acerto: Acerto
  registros: RegistrosDoAcerto
  /** Os lançamentos que o termo já leva. */
  noTermo: readonly string[]
}

/**
 * For what the term cannot take in: payments found with the month already closed, and the vacation
 * difference in either case.
 */
const A_PARTE = 'Pague em recibo à parte, com o contador.'

/**
 * The three readings cover the same period and the same person, so that hours worked are set
 * against what was paid over the same days.
 */
function HorasPorPagar({ acerto, registros }: Omit<Props, 'noTermo'>) {
  const { func, mesFechado, doMes, linha } = acerto
  const periodo = periodoDoBanco(acerto)
  const { registros: ponto, erro } = useRegistrosDoPonto(periodo, func.id)
  const { diarias, ...dasDiarias } = useDiarias(periodo, func.id)
  const { folhas, ...dasFolhas } = useFolhasPagas(periodo, func.id)
  const hoje = diaDeHoje()
  const lendo = dasDiarias.carregando || dasFolhas.carregando
  // Stays at 0 until the time records, the daily rates and the paid payrolls have all arrived.
  // With part of them, the sum would show for a moment a number of hours that is not the final
  // one.
  const minutos = useMemo(
    () => (ponto && !lendo ? minutosPorPagar(acerto, registros, { ponto, diarias, folhas }, hoje) : 0),
    [acerto, registros, ponto, lendo, diarias, folhas, hoje],
  )
  // Must come before the test of `minutos`: with a failed reading that is also 0, and the silence
  // would look like nothing owed.
  if (erro || dasDiarias.erro || dasFolhas.erro)
    return <Aviso>Não foi possível ler o banco de horas: confira na ficha se a pessoa tem horas guardadas.</Aviso>
  if (!minutos) return null
  // Lançadas em reais, o banco não sabe quantas horas eram.
  const emReais = somaDe(registros.todosOsLancamentos, ({ natureza, situacao, origem, valorCentavos, competencia }) => {
    // Counts just active entries made by hand as 'horaExtraAnterior', since they may already be
    // the payment of these hours.
    const aMao = natureza === 'horaExtraAnterior' && situacao === 'ativo' && origem === 'avulso'
    // Compares months, not days: with a period starting on 2026-03-15, an entry of 2026-03 counts
    // and one of 2026-02 does not.
    return aMao && competencia >= periodo.de.slice(0, 7) ? valorCentavos : 0
  })
  const [emQueFolgas, noDescanso] = [horasEmFolga(linha), horasDeDescansoEmFalta(linha)]
  // The second kind of entry is suggested only where Sundays are paid at a higher rate for this
  // settlement.
  const comoLancar = domingoSePagaMais(acerto, registros)
    ? '"Hora extra", ou "Hora extra em domingo ou feriado" se foi num desses dias,'
    : '"Hora extra",'
  return (
    <Aviso>
      Há {duracaoEmHoras(minutos)} trabalhadas em folgas{emQueFolgas && ` (${emQueFolgas})`},
      {noDescanso && ` nas 11h de descanso entre duas jornadas (${noDescanso}),`} ou guardadas no banco de horas, que
      ninguém pagou.{' '}
      {mesFechado
        ? A_PARTE
        : `As que se devem, lance-as em ${mesBr(doMes.competencia)} como ${comoLancar} e entram neste termo.`}
      {emReais > 0 &&
        ` Já se lançaram ${formatarCentavos(emReais)} como "Hora extra de mês anterior": veja antes se não são estas.`}
    </Aviso>
  )
}

const quantoEmCadaMes = (meses: Acerto['pagoDepoisDaSaida']): string =>
  emLista(meses.map(um => `${formatarCentavos(um.centavos)} em ${mesBr(um.competencia)}`))

/** O que fica aberto entre a pessoa e a empresa depois deste termo, a que já não se segue folha nenhuma. */
export function EmAbertoNaSaida({ acerto, registros, noTermo }: Props) {
  const {
    func,
    desligamento,
    mesFechado,
    linha,
    doMes,
    pagoDepoisDaSaida,
    porPagarDepoisDaSaida,
    pelasFeriasCentavos,
  } = acerto
  // The first record that came with `registros` is preferred; `func` from the settlement serves
  // when that list is empty.
  const ficha = registros.funcionarios[0] ?? func
  // `noTermo` goes along so that what the term already carries is known to the calculation. The
  // one result feeds both lists below, split by direction.
  const linhas = emAberto({ lancamentos: registros.todosOsLancamentos, ficha, noTermo }, desligamento)
  const porPagar = textosEmAberto(linhas, 'pagar')
  const porDescontar = textosEmAberto(linhas, 'descontar')
  // Nada liga o que se lançou de uma vez à dívida que se repetia: só quem o lançou sabe que a quitou.
  const jaDescontado = somaDe(registros.todosOsLancamentos, ({ id, natureza, recorrente, valorCentavos }) =>
    natureza === 'descontoAvulso' && !recorrente && noTermo.includes(id) ? valorCentavos : 0,
  )
  const fechou = travaDoMes(registros.fechadas)
  // Looks for the first month that still accepts entries for this company and person, starting at
  // the exit month. If September and October are closed, it stops at November; if September is
  // open, it stays there.
  let aberto = doMes.competencia
  while (fechou(aberto, linha.empresaId, func.id)) aberto = proximaCompetencia(aberto)
  // Used whenever the payroll paid for days after the exit, but for open discounts only if the
  // month is closed.
  const comoDescontar = `O que ela autorizar lança-se em ${mesBr(aberto)} como "Desconto avulso", e entra neste termo.`
  // The notices do not exclude one another. Lists are tested with `length > 0` because a bare 0
  // would be printed on screen. Single 'descontoAvulso' entries already in the term are added up
  // and mentioned in two places: one of 80_00 makes the notice of days paid in excess say that
  // this term already takes 80,00, so that it is not charged twice.
  return (
    <>
      {!mesFechado && linha.lancamentosDeOutraEmpresa > 0 && (
        <Aviso>
          Há lançamento de {mesBr(doMes.competencia)} que ficou na empresa antiga, fora deste termo: passe-o para a
          atual em "Lançamentos do mês", e entra.
        </Aviso>
      )}
      {porPagar.length > 0 && (
        <Aviso>
          O termo só paga a parcela do mês da saída. Veja se o resto ainda se deve: {emLista(porPagar)}.{' '}
          {mesFechado ? A_PARTE : `Se sim, lance-o em ${mesBr(doMes.competencia)}, e entra neste termo.`}
        </Aviso>
      )}
      {pelasFeriasCentavos > 0 && (
        <Aviso>
          O que aumentou depois de pagas as férias deste mês também vale para os dias vendidos e para a dobra:{' '}
          {formatarCentavos(pelasFeriasCentavos)}, que o termo não leva. {A_PARTE}
        </Aviso>
      )}
      <HorasPorPagar acerto={acerto} registros={registros} />
      {pagoDepoisDaSaida.length > 0 && (
        <Aviso>
          A folha já pagou por dias depois do último trabalhado: {quantoEmCadaMes(pagoDepoisDaSaida)}. Confira a data e,
          se estiver certa, combine com a pessoa a devolução. {comoDescontar}
          {jaDescontado > 0 && ` Este já leva ${formatarCentavos(jaDescontado)} assim.`}
        </Aviso>
      )}
      {porPagarDepoisDaSaida.length > 0 && (
        <Aviso>
          Uma folha já fechada, e ainda por pagar, leva dias depois do último trabalhado:{' '}
          {quantoEmCadaMes(porPagarDepoisDaSaida)}. Se a data estiver certa, confirme a saída, reabra essa folha só para
          esta pessoa e feche-a de novo antes de pagar.
        </Aviso>
      )}
      {porDescontar.length > 0 && (
        <Aviso>
          O termo só leva a parcela do mês da saída. Combine com a pessoa o que fica por descontar:{' '}
          {emLista(porDescontar)}.{mesFechado && ` ${comoDescontar}`}
          {jaDescontado > 0 &&
            ` Se os ${formatarCentavos(jaDescontado)} de "Desconto avulso" deste termo já o quitam, encerre o que se repetia.`}
        </Aviso>
      )}
    </>
  )
}
