import { type Dia, type Mes, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import type { Jornada, Lotacao } from '../tipos'
import { diasAjustadosValidos } from './escala'
import {
  CAMPOS_DA_JORNADA,
  jornadaNaData,
  jornadasAnterioresValidas,
  mudaAJornada,
  retratoDaJornada,
} from './jornadaPorData'
import { desempateDasLotacoes, diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoAtiva } from './lotacao'
import { lotacoesVividas, SEM_FIM } from './lotacoesVividas'

interface QuemELotado {
  id: string
  desligamentoEm?: Dia | null
}

/** Do dia em que foi criada até a véspera de `fim`, o dia em que foi encerrada. */
interface Vigencia {
  lotacao: Lotacao
  inicio: Dia
  fim: Dia
}

const vividasPor = (lotacoes: readonly Lotacao[], { id }: QuemELotado): readonly Lotacao[] =>
  lotacoesVividas(lotacoes.filter(({ funcionarioId }) => funcionarioId === id))

/** A última lotação de quem foi desligado não acaba: quem a limita é o dia do desligamento. */
function vigenciasDe(dela: readonly Lotacao[], { desligamentoEm }: QuemELotado): Vigencia[] {
  const todas = dela.toSorted(desempateDasLotacoes).map(lotacao => ({
    lotacao,
    inicio: diaEmQueFoiCriada(lotacao),
    fim: lotacao.status === 'Ativo' ? SEM_FIM : diaEmQueFoiEncerrada(lotacao),
  }))
  const saida = ({ fim, lotacao }: Vigencia) => fim || diaNoFuso(paraMs(lotacao.atualizadoEm))
  const [ultima] = desligamentoEm ? todas.toSorted((a, b) => compararTexto(saida(b), saida(a))) : []
  if (ultima) ultima.fim = SEM_FIM
  return todas.filter(({ inicio, fim }) => inicio < fim)
}

/** Sem nenhuma em vigor no dia, vale a que veio depois: muitas vezes ela só é cadastrada com a pessoa já no posto. */
function emVigorNoDia(vigencias: readonly Vigencia[], dia: Dia): Lotacao | undefined {
  const abertas = vigencias.filter(({ fim }) => dia < fim)
  const daquelaHora = abertas.find(({ inicio }) => inicio <= dia)
  return (daquelaHora ?? abertas.sort((a, b) => compararTexto(a.inicio, b.inicio))[0])?.lotacao
}

const aQueAcabouPorUltimo = (vigencias: readonly Vigencia[]): Vigencia | undefined =>
  vigencias.toSorted((a, b) => compararTexto(b.fim, a.fim))[0]

const soAJornada = (jornada: Jornada): Jornada => Object.fromEntries(CAMPOS_DA_JORNADA.map(c => [c, jornada[c]]))

/** A jornada de cada dia até `ate`, contada como se a pessoa tivesse tido uma lotação só. */
function jornadasVividas(vigencias: readonly Vigencia[], atual: Vigencia, ate: Dia) {
  // Uma troca datada de antes de a lotação atual existir é a última palavra sobre os dias que ela alcança.
  const [maisAntiga] = jornadasAnterioresValidas(atual.lotacao.jornadasAnteriores)
  const datada = (dia: Dia) => !!maisAntiga && maisAntiga.ate < atual.inicio && maisAntiga.ate < dia && dia < atual.fim
  const doDia = (dia: Dia): Jornada => {
    const lotacao = datada(dia) ? atual.lotacao : emVigorNoDia(vigencias, dia)
    return soAJornada(lotacao ? jornadaNaData(lotacao, dia) : {})
  }
  const viradas = vigencias.flatMap(({ lotacao, inicio, fim }) => [
    ...[inicio, fim].filter(dia => dia && dia !== SEM_FIM).map(dia => somarDias(dia, -1)),
    ...jornadasAnterioresValidas(lotacao.jornadasAnteriores).map(anterior => anterior.ate),
  ])
  const muda = (de: Jornada, para: Jornada) => mudaAJornada(de, para) || mudaAJornada(para, de)
  const jornadasAnteriores = [...new Set(viradas)]
    .filter(dia => dia < ate && muda(doDia(dia), doDia(somarDias(dia, 1))))
    .sort()
    .map(dia => ({ ...retratoDaJornada(doDia(dia)), ate: dia }))
  const diasAjustados = [atual, ...vigencias.filter(vigencia => vigencia !== atual)].flatMap(({ lotacao }) =>
    diasAjustadosValidos(lotacao.diasAjustados).filter(({ data }) =>
      lotacao === atual.lotacao ? data < atual.fim : !datada(data) && emVigorNoDia(vigencias, data) === lotacao,
    ),
  )
  return {
    ...doDia(ate),
    jornadasAnteriores,
    diasAjustados: diasAjustados.filter(({ data }, i) => diasAjustados.findIndex(outro => outro.data === data) === i),
  }
}

/**
 * A última lotação que valeu no período, ainda que já encerrada, trazendo a jornada de cada dia dele: `jornadaNaData`
 * responde por todos, e os de depois de a pessoa sair do posto ficam sem escala. Serve para apurar, nunca para gravar.
 */
export function lotacaoNoPeriodo(
  lotacoes: readonly Lotacao[],
  pessoa: QuemELotado,
  { de, ate }: Periodo,
): Lotacao | undefined {
  const dela = vividasPor(lotacoes, pessoa)
  if (dela.every(({ status }) => status === 'Ativo')) return lotacaoAtiva(dela, pessoa.id)
  const vigencias = vigenciasDe(dela, pessoa)
  const atual = aQueAcabouPorUltimo(vigencias)
  if (!atual || atual.fim <= de) return undefined
  return {
    ...(emVigorNoDia(vigencias, ate) ?? atual.lotacao),
    ...jornadasVividas(vigencias, atual, ate),
    // São da pessoa, e se lançam na lotação de agora mesmo quando falam de um mês que passou.
    escalaZerada: atual.lotacao.escalaZerada,
    registroExterno: [...new Set(vigencias.flatMap(({ lotacao }) => lotacao.registroExterno ?? []))],
  }
}

/** O posto de cada dia até `ate`, de quem mudou de posto; nulo para quem não mudou. Fora de todos, conta o último. */
export function postoPorDia(lotacoes: readonly Lotacao[], pessoa: QuemELotado, ate: Dia) {
  const dela = vividasPor(lotacoes, pessoa)
  const umSo = dela.every(({ postoId }) => postoId === dela[0]?.postoId)
  if (umSo || dela.every(({ status }) => status === 'Ativo')) return null
  const vigencias = vigenciasDe(dela, pessoa)
  const ultima = emVigorNoDia(vigencias, ate) ?? aQueAcabouPorUltimo(vigencias)?.lotacao
  // Um segundo posto, que acabou no caminho, não tira dias do que a pessoa já tinha.
  const desde = vigencias.find(({ lotacao }) => lotacao === ultima)?.inicio ?? ''
  return (dia: Dia): string | undefined => (dia >= desde ? ultima : emVigorNoDia(vigencias, dia))?.postoId
}

/** Todos os postos em que a pessoa está em cada dia; nada para quem só tem uma lotação em vigor. */
export function postosDoDia(dela: readonly Lotacao[]) {
  const emVigor = dela.filter(({ status }) => status === 'Ativo')
  if (emVigor.length < 2) return undefined
  return (dia: Dia): string[] =>
    emVigor.flatMap(lotacao => (diaEmQueFoiCriada(lotacao) <= dia ? naData(lotacao, dia).postoId : []))
}

export const lotacaoDoMes = (lotacoes: readonly Lotacao[], pessoa: QuemELotado, mes: Mes): Lotacao | undefined =>
  lotacaoNoPeriodo(lotacoes, pessoa, { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
