/*
 * Writes the chosen salary adjustments into employee records one after another, recalculating each
 * row from a fresh read before saving it. A refusal or a thrown error becomes a message tied to
 * that person, so the remaining rows still run. The caller gets a success sentence when nothing
 * failed, otherwise an error carrying the count written and the failures.
 */
import { autorDaMudanca } from '@/cadastro/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import { corrigirContrato, lerS2206ACaminho, type SituacoesDaFicha } from '@/cadastro/ficha/correcaoDoContrato'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LinhaDoReajuste } from './linhasDoReajuste'

type Calculadora = (ficha: Funcionario) => LinhaDoReajuste | null

/** O porquê de não ter gravado, ou nulo. */
async function registrarNaFicha(
  { id, novoCentavos }: LinhaDoReajuste,
  calcular: Calculadora,
  situacoesDe: SituacoesDaFicha,
  hoje: Dia,
): Promise<string | null> {
  const lida = await lerDocumentoAtual('funcionarios', id)
  if (!lida) return 'a ficha não existe mais'
  const ficha = { ...lida, id } as Funcionario
  const agora = calcular(ficha)
  // The chosen row may be stale, so it is written only if the recalculation still yields a request
  // and exactly the same cents.
  if (!agora?.pedido || agora.novoCentavos !== novoCentavos)
    return `a ficha mudou desde a prévia${agora?.trava ? ` (${agora.trava})` : ''}`
  const mudanca = agora.corrige
    ? corrigirContrato(ficha, agora.pedido.novo, situacoesDe(id))
    : registrarMudancaDeContrato(ficha, agora.pedido, autorDaMudanca(), hoje)
  if (!mudanca.ok) return mudanca.erro
  await gravarEdicao('funcionarios', id, ficha, {
    salarioCentavos: novoCentavos,
    vigenciasContratuais: mudanca.lista ?? ficha.vigenciasContratuais,
  })
  return null
}

export async function registrarReajuste(
  escolhidas: readonly LinhaDoReajuste[],
  calcular: Calculadora,
  hoje: Dia,
  cargosPorSubir = '',
): Promise<string> {
  const falhas: string[] = []
  // Read once before the loop, and only when a chosen row is flagged as a correction.
  const situacoesDe = escolhidas.some(({ corrige }) => corrige) ? await lerS2206ACaminho() : () => null
  for (const linha of escolhidas) {
    const falha = await registrarNaFicha(linha, calcular, situacoesDe, hoje).catch(erro =>
      mensagemDeErro(erro, 'gravar o reajuste'),
    )
    if (falha) falhas.push(`${linha.nome}: ${falha}`)
  }
  const feitos = `${escolhidas.length - falhas.length} reajuste(s) registrado(s).`
  if (!falhas.length)
    return [`${feitos} As diferenças dos meses fechados aparecem na Prévia da Folha para confirmar.`, cargosPorSubir]
      .filter(Boolean)
      .join(' ')
  // With 8 chosen and 5 failures, the error says 3 were registered, lists three names and ends
  // with "; e mais 2". Throwing does not undo the rows already saved.
  const resto = falhas.length > 3 ? `; e mais ${falhas.length - 3}` : ''
  throw new Error(`${feitos} Ficaram de fora: ${falhas.slice(0, 3).join('; ')}${resto}.`)
}
