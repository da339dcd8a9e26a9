import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { datasDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { fimDoContratoAnterior } from '@/cadastro/readmissao'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { primeiroDiaDoAdiantamento } from '@/folha/adiantamento/adiantamentosPagos'
import { comAsLinhas } from '@/folha/calculo/registrosDaFolha'
import { type ParcelaDoDecimo, primeiroDiaDoDecimo } from '@/folha/decimo/decimoFechado'
import { acertosPorPessoa, termoPorRefazer, ultimoAcerto } from '@/folha/diferencas/acertos'
import { ondeSePaga } from '@/folha/diferencas/ondeSePaga'
import { fechadaEmPara, MESES_PAGOS_A_REVER, pessoasARever } from '@/folha/diferencas/recados'
import { primeiroDiaDaFolha } from '@/folha/fechamento/diaDoPagamento'
import { travaDoMes } from '@/folha/lancamentos/travaDoMes'
import { rescisaoAcertada } from '@/folha/rescisao/rescisaoConfirmada'
import { complementaresDaPessoa, decimosDaPessoa, folhasDaPessoa, type RegistrosDoAcerto } from './registrosDoAcerto'

const DECIMO_REABERTO: Record<ParcelaDoDecimo, (ano: number) => string> = {
  primeira: ano => `A 1ª parcela do 13º de ${ano} está reaberta com esta pessoa: feche-a antes de confirmar.`,
  anual: ano => `O 13º completo de ${ano} está reaberto com esta pessoa: feche-o antes de confirmar.`,
}

export const acertosDe = (registros: RegistrosDoAcerto, { id }: Funcionario, mes: Mes) =>
  acertosPorPessoa(
    { lancamentos: registros.todosOsLancamentos, complementares: complementaresDaPessoa(registros) },
    mes,
    registros.rescisoes,
  ).get(id)

/** Os meses já pagos que mudaram depois, sem que ninguém lançasse a diferença nem dissesse que não é erro. */
export function mesesPorAcertar(registros: RegistrosDoAcerto, func: Funcionario, desligamento: Dia): Mes[] {
  const desde = [fimDoContratoAnterior(func), somarMeses(desligamento, -MESES_PAGOS_A_REVER)].sort()[1]!.slice(0, 7)
  const pagas = folhasDaPessoa(registros).filter(
    ({ reabertaEm, linhas }) => !reabertaEm && linhas.some(({ funcionarioId }) => funcionarioId === func.id),
  )
  return pessoasARever({
    recados: registros.recadosDosMesesPagos.filter(({ competencia }) => competencia >= desde),
    competenciaAtual: desligamento.slice(0, 7),
    fechadoEm(mes) {
      const paga = pagas.find(({ competencia }) => competencia === mes)
      return paga && fechadaEmPara(paga, func.id)
    },
    ultimoLancamentoDaOrigem: mes => ultimoAcerto(acertosDe(registros, func, mes)),
  })
    .map(({ competencia }) => competencia)
    .sort()
}

/** A complementar só paga a diferença cancelada depois de refeito o termo que a leva: este não pode esperar por ela. */
const esperaPorEsteTermo = (registros: RegistrosDoAcerto, func: Funcionario, mes: Mes): boolean =>
  !!func.rescisaoId && termoPorRefazer(acertosDe(registros, func, mes))?.id === func.rescisaoId

export interface Saida {
  func: Funcionario
  desligamento: Dia
  hoje: Dia
}

/**
 * O que se resolve antes de confirmar: um pagamento reaberto não conta, e o termo o pagaria de novo; umas férias por pagar
 * contam como gozadas, e ninguém as pagaria; depois da saída não há folha que pague a diferença de um mês que mudou. Só o servidor refaz esses
 * meses, e diz os que ficaram `semDiferenca`.
 */
export function esperasDaConfirmacao(
  registros: RegistrosDoAcerto,
  { func, desligamento, hoje, semDiferenca }: Saida & { semDiferenca: readonly Mes[] },
): string[] {
  const [ano, mes] = [Number(desligamento.slice(0, 4)), desligamento.slice(0, 7)]
  const config = { ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }
  const fimDoAnterior = fimDoContratoAnterior(func)
  const jaPassou = (dia: Dia | null | undefined) => !!dia && fimDoAnterior < dia && dia <= hoje
  const comEla = ({ linhas }: { linhas: readonly { funcionarioId: string }[] }) =>
    linhas.some(({ funcionarioId }) => funcionarioId === func.id)

  const dela = decimosDaPessoa(registros).filter(decimo => decimo.ano === ano && comEla(decimo))
  // O completo já abateu a 1ª parcela, e com ele o termo não paga nem desconta 13º.
  const temOCompleto = dela.some(
    ({ parcela, situacao, linhas }) =>
      parcela === 'anual' && situacao === 'fechada' && linhas.some(linha => !linha.jaTinhaSaido),
  )
  const decimos = dela
    .filter(decimo => !temOCompleto && decimo.situacao === 'reaberta' && jaPassou(primeiroDiaDoDecimo(decimo)))
    .map(({ parcela }) => DECIMO_REABERTO[parcela](ano))
  const folhas = folhasDaPessoa(registros)
    .filter(folha => folha.competencia === mes && folha.reabertaEm && jaPassou(primeiroDiaDaFolha(config, folha)))
    .filter(comEla)
    .map(() => `A folha de ${mesBr(mes)} está reaberta com esta pessoa: feche-a antes de confirmar.`)
  const adiantamentos = comAsLinhas(registros.adiantamentos, registros.linhasDosAdiantamentos)
    .filter(
      adiantamento =>
        adiantamento.competencia === mes &&
        adiantamento.reabertoEm &&
        jaPassou(primeiroDiaDoAdiantamento(adiantamento)),
    )
    .filter(comEla)
    .map(() => `O adiantamento de ${mesBr(mes)} está reaberto com esta pessoa: feche-o antes de confirmar.`)
  const ferias = registros.todasAsFerias
    .filter(({ status, inicio }) => status === 'Programada' && inicio <= desligamento && jaPassou(inicio))
    .map(uma => ({ ...uma, fim: uma.fim || datasDasFerias(uma.inicio, uma.diasGozados).fimISO }))
    // As de antes de a pessoa estar neste sistema pagaram-se noutro.
    .filter(({ fim }) => fim >= (pontoDesdeDaPessoa(func) ?? ''))
    .map(({ inicio, fim }) => {
      const periodo = `${diaBr(inicio).slice(0, 5)} a ${diaBr(fim)}`
      return `As férias de ${periodo} não têm pagamento registrado. Registre-o na aba Férias, ou cancele-as se não aconteceram.`
    })
  const emVigor = registros.rescisoes.find(({ id }) => id === func.rescisaoId)
  // Também se fechou sem ela, como a de quase todos os que já saíram.
  const mesFechado = travaDoMes(registros.fechadas)(mes, empresaNoMes(func, mes) ?? '', func.id)
  const mesAberto = mesFechado ? proximaCompetencia(mes) : mes
  const naComplementar = ondeSePaga(mesAberto, desligamento, !!emVigor && rescisaoAcertada(emVigor)) === 'complementar'
  const onde = naComplementar
    ? 'pague as diferenças desta pessoa numa folha complementar'
    : `lance as diferenças desta pessoa em ${mesBr(mesAberto)}`
  const mudaram = mesesPorAcertar(registros, func, desligamento).filter(
    mes => !semDiferenca.includes(mes) && !(naComplementar && esperaPorEsteTermo(registros, func, mes)),
  )
  const diferencas = mudaram.length
    ? [
        `${emLista(mudaram.map(mesBr))} ${mudaram.length > 1 ? 'mudaram depois de pagos' : 'mudou depois de pago'}: na Pré-folha, ${onde}, ou diga que não são erro.`,
      ]
    : []
  return [...decimos, ...folhas, ...adiantamentos, ...ferias, ...diferencas]
}
