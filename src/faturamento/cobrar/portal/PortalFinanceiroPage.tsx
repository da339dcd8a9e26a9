/*
 * Shows a client their invoices and grouped charges, using only the token in the address to ask
 * the server for them. The page keeps the whole answer in one state object and hands it to
 * Faturas, which merges both lists, puts them in paying order and draws them all with Titulo. What
 * a card offers follows from its balance and its Pix code: amount, copy button and QR code, or a
 * notice saying why there is no code. The printable second copy is built in the browser from the
 * same answer, without another call to the server.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Copy, FileText } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { copiarTexto } from '@/data/aparelho/copiar'
import { mesBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { qrDoPixPng } from '@/data/qr/pixQr'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Valores } from '@/data/ui/pagina/Valores'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { motivoDoErro } from '@/sessao/erros/frases'
import { vencimentoParaCliente } from '../../papeis/faturaParaCliente'
import { papelDaFaturaParaCliente } from '../../papeis/papelDaFaturaParaCliente'
import { sublinhaDoRecebedor } from '../../papeis/sublinhaDoRecebedor'
import { naOrdemDePagar } from './ordemDePagar'
import { SeloParaOCliente } from './SeloParaOCliente'

/**
 * The import sits inside a type, so it vanishes on compilation: the page gets the server
 * function's signature without bundling its code.
 */
const portalFinanceiro = noServidor<typeof import('../servidor/portalFinanceiro.funcao')>('portalFinanceiro')

/**
 * The three types derive from what the server function returns, so a change to its answer shows up
 * here as a type error.
 */
type Portal = Awaited<ReturnType<typeof portalFinanceiro>>
type FaturaNoPortal = Portal['faturas'][number]
type CobrancaNoPortal = Portal['cobrancas'][number]

/**
 * Resolves to an error message when the paper could not be opened and to something falsy
 * otherwise; the button that calls it relies on this to decide whether to notify.
 */
async function abrirSegundaVia(item: FaturaNoPortal, { cliente, empresaDoAmbiente, recebimentoPorEmpresa }: Portal) {
  // The window has to be opened before the first await. Browsers tie pop-ups to the click, and one
  // opened after the QR code is ready could be blocked. When the paper uses the current screen
  // there is no window to prepare.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  // The lookup may find nothing for the issuing company. The brand below then falls back to the
  // name and logo of empresaDoAmbiente, and the subtitle is left out.
  const recebimento = recebimentoPorEmpresa[item.empresaId]
  const html = papelDaFaturaParaCliente({
    ...item,
    recebimento,
    segundaVia: true,
    clienteNome: cliente.nome,
    clienteDocumento: cliente.documento,
    qrDataUrl: await qrDoPixPng(item.pagamento.copiaECola),
    marca: {
      empresa: recebimento?.recebedor || empresaDoAmbiente.nome,
      cor: empresaDoAmbiente.cor,
      logoDataUrl: recebimento?.logoDataUrl || empresaDoAmbiente.logoDataUrl,
      sublinha: recebimento && sublinhaDoRecebedor(recebimento),
    },
  })
  return abrirPapel(html, 'a fatura', janela)
}

function CopiarOPix({ codigo }: { codigo: string }) {
  const notificar = useToast()
  // copiarTexto answers with a boolean. On failure the client is told to select the code by hand,
  // which works because Titulo prints it in a select-all element.
  async function copiar() {
    if (await copiarTexto(codigo)) notificar('Pix copiado — cole no aplicativo do seu banco.')
    else notificar('Não consegui copiar: selecione o código e copie.', 'error')
  }
  return (
    <Botao icone={<Copy aria-hidden size={16} />} className="max-sm:flex-1" onClick={copiar}>
      Copiar o Pix
    </Botao>
  )
}

/**
 * The third element of a row marks the total so that Valores can set it apart. Explanations go
 * below the table, and lines without one add nothing.
 */
const Composicao = ({ composicao }: Pick<FaturaNoPortal, 'composicao'>) => (
  <div>
    <Valores
      linhas={composicao.map(({ rotulo, valorCentavos, tipo }) => [
        rotulo,
        formatarCentavos(valorCentavos),
        tipo === 'total',
      ])}
    />
    {composicao.map(({ explicacao }) => explicacao && <p key={explicacao}>{explicacao}</p>)}
  </div>
)

/**
 * item is typed as an invoice, yet Faturas passes charges too. That compiles only while a charge
 * carries the fields an invoice has here.
 */
interface PropsDoTitulo {
  item: FaturaNoPortal
  nome: string
  apoio: string
  /** O que mais se faz com ela. */
  children?: ReactNode
}

/**
 * Balance and grouping give three looks. With 70000 centavos owed and no charge, the header leads
 * with R$ 700,00. With the same balance inside a charge, the card still starts open but leads with
 * its name and points to the charge. With nothing owed, it starts closed and shows no notice.
 */
function Titulo({ item, nome, apoio, children }: PropsDoTitulo) {
  const { situacao, pagamento, fatura, composicao, cobrancaAgrupada } = item
  // copiaECola and motivo complement each other: a code brings the copy button and QR code, and
  // without one motivo explains why, though only while there is a balance and no charge to point
  // to.
  const { saldoCentavos, copiaECola, motivo } = pagamento
  const vencimento = `vencimento ${vencimentoParaCliente(fatura) || '—'}`
  // A que se paga por uma cobrança de várias não pede o valor outra vez.
  const aPagar = saldoCentavos > 0 && !cobrancaAgrupada
  return (
    <details open={saldoCentavos > 0} className="rounded-xl border border-slate-200 bg-white">
      <summary className="flex cursor-pointer flex-wrap items-start justify-between gap-2 p-4">
        {aPagar ? (
          <span>
            <span className="block text-2xl font-semibold text-slate-900 tabular-nums">
              {formatarCentavos(saldoCentavos)}
            </span>
            <span className="block font-medium text-slate-900 first-letter:uppercase">{vencimento}</span>
            <span className="text-slate-600">{[nome, apoio].filter(Boolean).join(' · ')}</span>
          </span>
        ) : (
          <span>
            <span className="block font-semibold text-slate-900">{nome}</span>
            <span className="text-slate-600">{[apoio, vencimento].filter(Boolean).join(' · ')}</span>
          </span>
        )}
        <SeloParaOCliente {...situacao} />
      </summary>
      <div className="flex flex-col gap-3 px-4 pb-4">
        {saldoCentavos > 0 && !copiaECola && (
          <Aviso gravidade="info">
            {cobrancaAgrupada ? `Pague pela cobrança ${cobrancaAgrupada}, que inclui esta fatura.` : motivo}
          </Aviso>
        )}
        <div className="flex flex-wrap gap-2 empty:hidden">
          {copiaECola && <CopiarOPix codigo={copiaECola} />}
          {children}
        </div>
        {copiaECola ? (
          <AntesDaLista titulo="Impostos e código do Pix">
            <Composicao composicao={composicao} />
            <div className="flex flex-wrap items-center gap-3">
              <CodigoQr texto={copiaECola} rotulo="QR Code do Pix" tamanho={168} />
              <code className="min-w-48 flex-1 text-xs break-all text-slate-600 select-all">{copiaECola}</code>
            </div>
          </AntesDaLista>
        ) : (
          <Composicao composicao={composicao} />
        )}
      </div>
    </details>
  )
}

function Faturas({ portal }: { portal: Portal }) {
  const notificar = useToast()
  const { faturas, cobrancas } = portal
  // Both lists must be empty: a client with charges but no separate invoices still has something
  // to see.
  if (!faturas.length && !cobrancas.length) return <Vazio titulo="Nenhuma fatura emitida até agora" />
  // Charges go in first because the sort is stable: when a charge and an ungrouped invoice fall
  // due on the same day, the charge stays ahead. The numerosDasFaturas property is what tells the
  // two kinds apart, so an invoice must not gain a field of that name.
  return naOrdemDePagar<CobrancaNoPortal | FaturaNoPortal>([...cobrancas, ...faturas]).map(item =>
    'numerosDasFaturas' in item ? (
      <Titulo
        key={item.fatura.id}
        item={item}
        nome={`Cobrança ${item.fatura.numero}`}
        apoio={`Faturas ${item.numerosDasFaturas.join(', ')}`}
      />
    ) : (
      <Titulo
        key={item.fatura.id}
        item={item}
        nome={`Fatura ${item.fatura.numero ?? ''}`}
        apoio={item.fatura.descricao || mesBr(item.fatura.competencia)}
      >
        <Botao
          variante="secundario"
          icone={<FileText aria-hidden size={16} />}
          onClick={() => abrirSegundaVia(item, portal).then(erro => erro && notificar(erro, 'error'))}
        >
          2ª via
        </Botao>
      </Titulo>
    ),
  )
}

export function PortalFinanceiroPage() {
  const { token = '' } = useParams()
  // Each answer replaces the whole object, so portal and erro are never set together. While both
  // are missing the page shows the skeleton.
  const [{ portal, erro }, setLido] = useState<{ portal?: Portal; erro?: string }>({})
  useEffect(() => {
    // The failure handler is the second argument of then, so it handles only a rejected call. The
    // full stop is added here to close the sentence from motivoDoErro.
    portalFinanceiro({ token }).then(
      lido => setLido({ portal: lido }),
      falha => setLido({ erro: `${motivoDoErro(falha)}.` }),
    )
  }, [token])
  // The header is drawn in all states: filter drops the names that have not arrived, so no stray
  // separator appears while loading or after an error.
  return (
    <main className="mx-auto flex min-h-dvh max-w-2xl flex-col gap-3 p-4 text-sm text-slate-700">
      <header className="py-3">
        <h1 className="text-xl font-semibold text-slate-900">Suas faturas</h1>
        <p>{[portal?.cliente.nome, portal?.empresaDoAmbiente.nome].filter(Boolean).join(' · ')}</p>
      </header>
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {portal ? <Faturas portal={portal} /> : !erro && <Esqueleto linhas={4} altura="h-20" />}
    </main>
  )
}
