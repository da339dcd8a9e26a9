import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { prazoDePagamentoDaRescisao } from './prazos'
import { contasDaRescisao, type Rescisao } from './rescisaoConfirmada'

/** De quem foi readmitido, também a saída de cada contrato anterior. */
const saidasDe = (ficha: Funcionario): Funcionario[] => [
  ficha,
  ...(ficha.contratosAnteriores ?? []).map(contrato => ({
    ...ficha,
    status: 'Desligado' as const,
    rescisaoId: '',
    ...contrato,
  })),
]

/** Quem já saiu e ainda não recebeu. Da ficha desligada sem confirmação, passado o prazo, presume-se o acerto por fora. */
export function acertosAPagar(fichas: readonly Funcionario[], rescisoes: readonly Rescisao[], hoje: Dia) {
  const confirmadas = mapaPorId(rescisoes)
  return fichas.flatMap(saidasDe).flatMap(ficha => {
    const saida = dataDaSaida(ficha)
    if (!saida || saida > hoje || ficha.contratacaoCancelada || !ehEmpregado(ficha)) return []
    const venceEm = prazoDePagamentoDaRescisao(saida).pagarAteISO
    const falta = ficha.rescisaoId
      ? contasDaRescisao(confirmadas.get(ficha.rescisaoId)).some(({ situacao }) => situacao === 'Pendente')
      : estaAtiva(ficha) || venceEm >= hoje
    const oQue = ficha.rescisaoId ? 'a conta da rescisão está pendente no Contas a Pagar' : 'pagar o acerto de contas'
    return falta ? { ficha, venceEm, frase: `Saiu em ${diaBr(saida)}: ${oQue}.` } : []
  })
}
