import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import type { Posto } from '@/escalas/tipos'
import { diaDoMesOuOUltimo, faturavelEmDaCompetencia } from '../contratos/calendarioDeFaturamento'
import { vencimentoDoContrato } from '../contratos/vencimentoDoContrato'
import type { CalendarioDeFaturamento } from '../preferencias'
import { retencoesComALei, textoDaComparacao } from '../retencoes/lei/compararComALei'
import type { ContextoDaLei } from '../retencoes/lei/fatosDaNota'
import { postoDaPrestacao } from '../retencoes/lei/localDaPrestacao'
import { problemasDaRegraDeRetencao } from '../retencoes/regra'
import type { FonteDoMes, MesDoContrato } from './fontesDoMes'
import type { ItemAFaturar } from './tipos'

/** Quantos dias depois da data prevista a linha passa a atrasada. */
export const DIAS_DE_TOLERANCIA = 5

export interface ContextoDaLinha extends MesDoContrato, Pick<ContextoDaLei, 'centralLigada' | 'config' | 'fonte'> {
  empresa: Empresa | null
  cliente: Cliente | null
  postosDoCliente: readonly Posto[]
  calendario: CalendarioDeFaturamento
  calendarioUtil?: CalendarioDeDiasUteis | null
  clienteTemAvulsa: boolean
}

function limiteDoCliente(dataPrevista: Dia, diaLimite: number | undefined): Dia {
  if (!diaLimite) return ''
  const mes = dataPrevista.slice(0, 7)
  const noMes = diaDoMesOuOUltimo(mes, diaLimite)
  return noMes >= dataPrevista ? noMes : diaDoMesOuOUltimo(proximaCompetencia(mes), diaLimite)
}

const frases = (...todas: unknown[]): string[] => [...new Set(todas.filter((frase): frase is string => !!frase))]

export function linhaAFaturar({ pendente, ...valores }: FonteDoMes, contexto: ContextoDaLinha): ItemAFaturar[] {
  if (!pendente) return []
  const { contrato, competencia, hoje, calendario, postosDoCliente } = contexto
  const { atesto, congelada, ...linha } = pendente
  const postoIds =
    linha.postoIds ?? postosDoCliente.filter(posto => posto.contratoId === contrato.id).map(({ id }) => id)
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, calendario)
  const dataVencimento =
    linha.dataVencimento || vencimentoDoContrato(contrato, competencia, { ...contexto, atesto }).dataVencimento
  const posto = postoDaPrestacao(postoIds, postosDoCliente, contrato.clienteId)
  // A medição fechada sai com o corpo que congelou: refazer a conta mostraria um líquido que a fatura não terá.
  const conta = congelada
    ? null
    : retencoesComALei(
        linha.brutoCentavos,
        contrato,
        { ...contexto, posto },
        { emissao: hoje, vencimento: dataVencimento },
      )
  const retencoes = conta?.gravadas ?? congelada?.retencoes ?? null
  const retidoCentavos = retencoes?.totalRetidoCentavos ?? 0
  const motivos = frases(
    ...linha.motivos,
    !contrato.clienteId?.trim() && 'o contrato não diz quem é o cliente',
    !contrato.empresaId && 'o contrato não diz qual empresa do grupo emite a fatura',
    ...(conta ? [...problemasDaRegraDeRetencao(contrato), conta.bloqueio] : []),
  )
  const alertas = frases(
    ...linha.alertas,
    contexto.clienteTemAvulsa && 'possível duplicidade: o cliente já tem fatura sem contrato neste mês',
    conta && textoDaComparacao(conta.comparacao),
  )
  const atrasada = hoje > somarDias(dataPrevista, DIAS_DE_TOLERANCIA)
  return [
    {
      ...valores,
      ...linha,
      clienteId: contrato.clienteId,
      contratoId: contrato.id,
      empresaId: contrato.empresaId,
      postoIds,
      competencia,
      retencoes,
      retidoCentavos,
      liquidoCentavos: linha.brutoCentavos - retidoCentavos,
      dataPrevista,
      dataVencimento,
      envioAte: calendario.diaEnvio ? dataPrevista : '',
      limiteDoCliente: limiteDoCliente(dataPrevista, calendario.diaLimiteNota),
      situacao: motivos.length ? 'bloqueado' : atrasada ? 'atrasado' : 'no_prazo',
      motivos,
      alertas,
    },
  ]
}
