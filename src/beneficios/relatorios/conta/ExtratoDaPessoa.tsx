/*
 * Rebuilds the history of one person's account from their monthly statements and orders, then
 * explains each settled month below it. The selected row supplies the person, account key, company
 * and month that steer the readings and the contract filter. Nothing is computed until both the
 * statements and the orders have arrived, since a balance from one of them alone would be wrong.
 */
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { rotuloDaConta } from '../../contaCorrente/chaveDaConta'
import { doMesmoContrato } from '../../contaCorrente/contratoDaConta'
import { extratoPeloHistorico } from '../../contaCorrente/extrato'
import { rotuloDaCompetencia, valorComSinal } from '../../contaCorrente/textos'
import { useExtratosDaPessoa } from '../../contaCorrente/useApuracoes'
import { usePedidos } from '../../pedidos/usePedidos'
import type { LinhaDoExtrato } from './linhasDoExtrato'
import { ContasDoMes } from './pecas'

/** A história inteira de uma conta, e o porquê de cada mês da pessoa. */
export function ExtratoDaPessoa({ linha }: { linha: LinhaDoExtrato }) {
  const { funcionarioId, chave, empresaId, competencia } = linha
  const ficha = useCollection('funcionarios').data.find(({ id }) => id === funcionarioId)
  const extratos = useExtratosDaPessoa(funcionarioId)
  // No filter besides the person: the history needs orders of any month.
  const pedidos = usePedidos([], funcionarioId)
  // The hooks above all run before the early returns below, as React requires the same hooks in
  // the same order on each render.
  const { carregando, erro } = juntarLeituras(extratos, pedidos)
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o extrato')} />
  if (carregando) return <Esqueleto linhas={4} altura="h-16" />

  // Months settled by another company are left out, as the account belongs to the row's company.
  // The filter also yields a copy, so sorting newest first doesn't touch the data of the reading.
  const meses = extratos.data
    .filter(mes => mes.empresaId === empresaId)
    .sort((a, b) => b.competencia.localeCompare(a.competencia))
  // Gives each statement the shape of a settlement holding a single person, which is what
  // extratoPeloHistorico takes. The id becomes the settlement's own, while the original statement
  // id still serves as the key of the blocks below.
  const apuracoes = meses.map(mes => ({ ...mes, id: mes.apuracaoId, pessoas: { [funcionarioId]: mes } }))
  // Statements and orders pass through the same contract filter, with the same record and month,
  // so both sides of the balance cover the same contract. The monthly blocks below use the
  // unfiltered list of months instead.
  const { movimentos, saldo } = extratoPeloHistorico({
    funcionarioId,
    chave,
    empresaId,
    apuracoes: doMesmoContrato(apuracoes, ficha, competencia),
    pedidos: doMesmoContrato(pedidos.data, ficha, competencia),
  })
  return (
    <>
      <BlocoDaJanela titulo={`${rotuloDaConta(chave)}: saldo de ${valorComSinal(saldo)}`}>
        <ol className="flex flex-col gap-2 text-sm">
          {movimentos.map(({ origem, competencia, texto, centavos, saldoDepois }) => (
            <li key={origem}>
              <p className="flex justify-between gap-4 font-medium text-slate-900 tabular-nums">
                {rotuloDaCompetencia(competencia)}
                <span>
                  {valorComSinal(centavos)} · saldo {valorComSinal(saldoDepois)}
                </span>
              </p>
              <p className="break-words text-slate-600">{texto}</p>
            </li>
          ))}
        </ol>
        {extratos.descartados > 0 && (
          <Aviso gravidade="info" className="mt-3">
            {extratos.descartados} extrato(s) de uma apuração refeita ou interrompida não contam.
          </Aviso>
        )}
      </BlocoDaJanela>
      {meses.map(mes => (
        <BlocoDaJanela key={mes.id} titulo={`Apuração de ${rotuloDaCompetencia(mes.competencia)} (v${mes.versao})`}>
          <ContasDoMes mes={mes} />
        </BlocoDaJanela>
      ))}
    </>
  )
}
