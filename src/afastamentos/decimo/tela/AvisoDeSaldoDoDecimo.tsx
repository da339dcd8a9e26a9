import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { type LinhaDoDecimoFechado, saldoADescontarDoDecimo } from '@/folha/decimo/decimoFechado'

const A_VISTA = 8

export function AvisoDeSaldoDoDecimo({
  linhas,
  fechada,
}: {
  linhas: readonly LinhaDoDecimoFechado[]
  fechada: boolean
}) {
  const comSaldo = linhas.filter(saldoADescontarDoDecimo)
  if (!comSaldo.length) return null
  const total = comSaldo.reduce((soma, linha) => soma + saldoADescontarDoDecimo(linha), 0)
  return (
    <Aviso>
      <p>
        <b>
          {comSaldo.length} pessoa(s) {fechada ? 'ficaram' : 'ficam'} com a 2ª parcela em {formatarCentavos(0)} e{' '}
          {formatarCentavos(total)} de saldo a descontar
        </b>{' '}
        (acerto do 13º): o que já foi adiantado mais o INSS e o IRRF passam do total devido.
      </p>
      <ul className="my-1.5 list-disc pl-5 tabular-nums">
        {comSaldo.slice(0, A_VISTA).map(linha => (
          <li key={linha.funcionarioId}>
            {linha.nome}: {formatarCentavos(saldoADescontarDoDecimo(linha))}
          </li>
        ))}
        {comSaldo.length > A_VISTA && <li>e mais {comSaldo.length - A_VISTA}.</li>}
      </ul>
      <p>
        O saldo fica registrado no 13º fechado e sai no recibo da pessoa, na linha "Saldo devedor do 13º". A folha
        seguinte o desconta sozinha, uma vez só: não lance o desconto à mão.
      </p>
    </Aviso>
  )
}
