/*
 * Tells a client which active grouped charges they have to pay, what is missing on each and which
 * invoices it covers. The query brings the charges where this client is the payer, and the stored
 * summary of each one decides whether it is listed or merely counted as paid. With nothing to
 * show, nothing is rendered.
 */
import { onde } from '@nuvem/cliente/banco'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { saldoPeloResumo } from './situacaoDaCobranca'
import type { CobrancaAgrupada } from './tipos'

const faturasDe = ({ faturas, resumo }: CobrancaAgrupada) =>
  faturas
    .map(({ faturaId, numero, competencia }) => {
      // Without a summary, or without this invoice in it, the fallback of 1 cent counts as owing,
      // so it is not marked paid by mistake. A balance of 0 or less is paid.
      const paga = (resumo?.saldos[faturaId] ?? 1) <= 0
      return `${numero || 'fatura'}${competencia && ` (${mesBr(competencia)})`}${paga ? ' — paga' : ''}`
    })
    .join(' · ')

export function CobrancasAgrupadasDoCliente({ clienteId }: { clienteId: string }) {
  const { data, erro } = useCollection(
    'cobrancas_agrupadas',
    onde('pagadorClienteId', '==', clienteId),
    onde('status', '==', 'ativa'),
  )
  // Checked before the empty case, so a failed reading is not taken for having no charges.
  if (erro) return <Aviso>{mensagemDeErro(erro, 'ler as cobranças agrupadas')}</Aviso>
  if (!data.length) return null
  // A charge still without a summary counts as open. With three charges, one of them paid, two are
  // listed and pagas is 1.
  const abertas = data.filter(({ resumo }) => resumo?.estado !== 'paga')
  const pagas = data.length - abertas.length
  return (
    <Aviso gravidade="info">
      <h2 className="font-semibold">Cobranças agrupadas</h2>
      <p>
        Um pagamento quita as faturas de cada cobrança. O Pix do total está no link da 2ª via que o financeiro manda.
      </p>
      {abertas.map(cobranca => (
        <div key={cobranca.id} className="mt-2">
          <p>
            <strong>{cobranca.numero}</strong> {cobranca.resumo ? 'Falta pagar' : 'Total'}{' '}
            {formatarCentavos(saldoPeloResumo(cobranca))} · vence {diaBr(cobranca.vencimento)}
          </p>
          <p>{faturasDe(cobranca)}</p>
          {!cobranca.resumo && (
            <p>Valor de quando as faturas foram juntadas — o saldo atualiza no próximo movimento.</p>
          )}
        </div>
      ))}
      {pagas > 0 && <p className="mt-2">{pluralizar(pagas, 'cobrança já está paga.', 'cobranças já estão pagas.')}</p>}
    </Aviso>
  )
}
