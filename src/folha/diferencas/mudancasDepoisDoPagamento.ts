import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { linhaDoMes } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { calcularPessoaDaPrevia, comSalario } from '../calculo/pessoaDaPrevia'
import { salarioDaCompetencia } from '../contrato/salarioDaCompetencia'
import {
  type CabecalhoDaFolha,
  type FolhaFechada,
  folhaFechadaVigente,
  type LinhaDaFolhaFechada,
} from '../folhaFechada'
import { type Acerto, ultimoAcerto } from './acertos'
import { type Comparacao, diferencasDaPessoa } from './diferencasDaPessoa'
import { assinaturaDasDiferencas, fechadaEmPara, recadoEmAberto } from './recados'
import type { PessoaComDiferencas, RecadoDoMesFechado } from './tipos'

function refazer(contexto: ContextoDaFolha, linha: LinhaDaFolhaFechada): Pick<Comparacao, 'agora' | 'pelaVigencia'> {
  const ficha = contexto.quadro.get(linha.funcionarioId)
  const pago = linha.salarioContratualCentavos
  const refeita = ficha && linhaDoMes(contexto, pago ? comSalario(ficha, pago) : ficha)
  if (refeita?.lista === 'falhas') throw new Error(`${linha.funcionarioNome}: ${refeita.pessoa.motivo}`)
  if (!ficha || refeita?.lista !== 'pessoas') return { agora: null }
  const agora = refeita.pessoa
  const { centavos, pelaVigencia } = salarioDaCompetencia(ficha, contexto.competencia, {
    desligamento: dataDaSaida(ficha),
  })
  if (!pago || !pelaVigencia || !centavos || centavos === pago) return { agora }
  const { r } = calcularPessoaDaPrevia(contexto, comSalario(ficha, centavos))
  return { agora, pelaVigencia: { r, de: pago, para: centavos } }
}

export function diferencasDaLinha(
  contexto: ContextoDaFolha,
  fechada: CabecalhoDaFolha,
  linha: LinhaDaFolhaFechada,
  acertos: readonly Acerto[] = [],
): PessoaComDiferencas {
  const diferencas = diferencasDaPessoa({
    ...refazer(contexto, linha),
    competencia: fechada.competencia,
    linha,
    lancados: acertos.filter(({ vale }) => vale),
    salarioDeHoje: !linha.salarioContratualCentavos,
    afastamento: contexto.config.refazerPorAfastamento,
  })
  const ficha = contexto.quadro.get(linha.funcionarioId)
  return { ...diferencas, empresaId: (ficha && contexto.empresaDe(ficha)) || fechada.empresaId || '' }
}

/** O primeiro mês aberto depois do pago, que não passa do mês que vem. */
export function mesQueRecebe(fechadas: readonly CabecalhoDaFolha[], paga: CabecalhoDaFolha, hoje: string): Mes | null {
  const ultimo = proximaCompetencia(hoje.slice(0, 7))
  for (let mes = proximaCompetencia(paga.competencia); mes <= ultimo; mes = proximaCompetencia(mes))
    if (!folhaFechadaVigente(fechadas, mes, paga.empresaId)) return mes
  return null
}

export interface MesPago {
  contexto: ContextoDaFolha
  fechada: FolhaFechada | null
  acertos: ReadonlyMap<string, Acerto[]>
  recados: readonly RecadoDoMesFechado[]
  /** Aqueles cuja conta de hoje, na tela, já não é a que foi paga. */
  pendentes: ReadonlySet<string>
}

export interface MudancasDepoisDoPagamento {
  itens: PessoaComDiferencas[]
  soCadastro: number
  jaLancadas: number
  dispensadas: number
  destino: Mes | null
}

export async function mudancasDepoisDoPagamento(
  { contexto, fechada, acertos, recados, pendentes }: MesPago,
  acompanhamento?: Acompanhamento,
): Promise<MudancasDepoisDoPagamento> {
  const mudancas: MudancasDepoisDoPagamento = { itens: [], soCadastro: 0, jaLancadas: 0, dispensadas: 0, destino: null }
  if (!fechada) return mudancas
  const recadoDe = new Map(recados.map(recado => [recado.funcionarioId, recado]))
  const aExaminar = fechada.linhas.filter(
    ({ funcionarioId: id }) =>
      acertos.has(id) || pendentes.has(id) || (recadoDe.get(id)?.ultimaMudancaEm ?? '') > fechada.fechadaEm,
  )
  const examinar = (linha: LinhaDaFolhaFechada) =>
    diferencasDaLinha(contexto, fechada, linha, acertos.get(linha.funcionarioId))
  for (const d of await emFatias(aExaminar, examinar, acompanhamento)) {
    const { funcionarioId: id } = d
    const recado = recadoDe.get(id)
    const comRecado = recadoEmAberto(recado, fechadaEmPara(fechada, id), ultimoAcerto(acertos.get(id)))
    if (!comRecado && recado?.dispensa?.assinatura === assinaturaDasDiferencas(d)) mudancas.dispensadas++
    else if (comRecado || d.propostas.length || d.outras.length || d.saiuDaConta) mudancas.itens.push(d)
    else mudancas[d.jaLancadoCentavos > 0 ? 'jaLancadas' : 'soCadastro']++
  }
  return { ...mudancas, destino: mesQueRecebe(contexto.fechadas, fechada, contexto.hoje) }
}
