/*
 * Warns that some people end the 13º owing money, with the total and the amount of each. The
 * wording depends on whether the whole debt comes from advances or also from other amounts already
 * received.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { aDescontarNaFolha, type LinhaDoDecimoFechado, saldoADescontarDoDecimo } from '@/folha/decimo/decimoFechado'

const A_VISTA = 8

export function AvisoDeSaldoDoDecimo({
  linhas,
  fechada,
}: {
  linhas: readonly LinhaDoDecimoFechado[]
  fechada: boolean
}) {
  // The amount itself is the filter, so people with a zero balance drop out, and with nobody left
  // the notice disappears.
  const comSaldo = linhas.filter(aDescontarNaFolha)
  if (!comSaldo.length) return null
  const total = formatarCentavos(comSaldo.reduce((soma, linha) => soma + aDescontarNaFolha(linha), 0))
  const quantas = `${comSaldo.length} pessoa(s) ${fechada ? 'ficaram' : 'ficam'} com`
  // Do que se recebeu além da 2ª parcela, o recibo dela não fala.
  const soDoAdiantado = comSaldo.every(linha => aDescontarNaFolha(linha) === saldoADescontarDoDecimo(linha))
  // The list shows at most `A_VISTA` names, but the total covers everyone: with 10 people, 8 are
  // listed and the last item says 2 more.
  return (
    <Aviso>
      <p>
        {soDoAdiantado ? (
          <>
            <b>
              {quantas} a 2ª parcela em {formatarCentavos(0)} e {total} de saldo a descontar
            </b>{' '}
            (acerto do 13º): o que já foi adiantado mais o INSS e o IRRF passam do total devido.
          </>
        ) : (
          <>
            <b>
              {quantas} {total} de saldo a descontar
            </b>{' '}
            (acerto do 13º): o que já receberam mais o INSS e o IRRF passam do total devido.
          </>
        )}
      </p>
      <ul className="my-1.5 list-disc pl-5 tabular-nums">
        {comSaldo.slice(0, A_VISTA).map(linha => (
          <li key={linha.funcionarioId}>
            {linha.nome}: {formatarCentavos(aDescontarNaFolha(linha))}
          </li>
        ))}
        {comSaldo.length > A_VISTA && <li>e mais {comSaldo.length - A_VISTA}.</li>}
      </ul>
      <p>
        O saldo fica registrado no 13º fechado
        {soDoAdiantado && ' e sai no recibo da pessoa, na linha "Saldo devedor do 13º"'}. A folha seguinte o desconta
        sozinha, uma vez só: não lance o desconto à mão.
      </p>
    </Aviso>
  )
}
