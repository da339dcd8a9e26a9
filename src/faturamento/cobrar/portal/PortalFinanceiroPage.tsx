import { noServidor } from '@nuvem/cliente/funcoes'
import { Copy, FileText } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { copiarTexto } from '@/data/aparelho/copiar'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { papelDaFaturaParaCliente } from '@/financeiro/papeis/papelDaFaturaParaCliente'
import { qrDoPixPng } from '@/financeiro/pix/pixQr'
import { motivoDoErro } from '@/sessao/erros/frases'
import { sublinhaDoRecebedor } from '../envio/papeis'

const portalFinanceiro = noServidor<typeof import('../servidor/portalFinanceiro.funcao')>('portalFinanceiro')

type Portal = Awaited<ReturnType<typeof portalFinanceiro>>
type FaturaNoPortal = Portal['faturas'][number]

async function abrirSegundaVia(item: FaturaNoPortal, { cliente, empresaDoAmbiente, recebimentoPorEmpresa }: Portal) {
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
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

function ComoPagar({ item: { pagamento, cobrancaAgrupada } }: { item: FaturaNoPortal }) {
  const notificar = useToast()
  const { saldoCentavos, copiaECola, motivo } = pagamento
  if (!saldoCentavos) return null
  if (!copiaECola)
    return (
      <Aviso gravidade="info">
        {cobrancaAgrupada ? `Pague pela cobrança ${cobrancaAgrupada}, que inclui esta fatura.` : motivo}
      </Aviso>
    )
  async function copiar() {
    if (await copiarTexto(copiaECola!)) notificar('Pix copiado — cole no aplicativo do seu banco.')
    else notificar('Não consegui copiar: selecione o código e copie.', 'error')
  }
  return (
    <div className="flex flex-wrap items-center gap-3">
      <CodigoQr texto={copiaECola} rotulo="QR Code do Pix" tamanho={168} />
      <div className="flex min-w-48 flex-1 flex-col items-start gap-2">
        <code className="text-xs break-all text-slate-600 select-all">{copiaECola}</code>
        <Botao icone={<Copy aria-hidden size={16} />} onClick={copiar}>
          Copiar o Pix
        </Botao>
      </div>
    </div>
  )
}

function Titulo({
  item,
  nome,
  apoio,
  children,
}: {
  item: FaturaNoPortal
  nome: string
  apoio: string
  children?: ReactNode
}) {
  const { situacao, pagamento, fatura, composicao } = item
  return (
    <details open={pagamento.saldoCentavos > 0} className="rounded-xl border border-slate-200 bg-white">
      <summary className="flex cursor-pointer flex-wrap items-center justify-between gap-2 p-4">
        <span>
          <span className="block font-semibold text-slate-900">{nome}</span>
          <span className="text-slate-600">
            {[apoio, `vencimento ${diaBr(fatura.dataVencimento) || '—'}`].filter(Boolean).join(' · ')}
          </span>
        </span>
        <Selo tom={situacao.tom === 'perigo' ? 'grave' : situacao.tom}>{situacao.rotulo}</Selo>
      </summary>
      <div className="flex flex-col gap-3 px-4 pb-4">
        <dl>
          {composicao.map(({ rotulo, valorCentavos, tipo }) => (
            <div
              key={rotulo}
              className={`flex justify-between gap-4 py-0.5 ${tipo === 'total' ? 'font-semibold text-slate-900' : ''}`}
            >
              <dt>{rotulo}</dt>
              <dd className="whitespace-nowrap tabular-nums">{formatarCentavos(valorCentavos)}</dd>
            </div>
          ))}
        </dl>
        <ComoPagar item={item} />
        {children}
      </div>
    </details>
  )
}

function Faturas({ portal }: { portal: Portal }) {
  const notificar = useToast()
  const { faturas, cobrancas } = portal
  if (!faturas.length && !cobrancas.length) return <Vazio titulo="Nenhuma fatura emitida até agora" />
  const abertasPrimeiro = faturas.toSorted(
    (a, b) => Math.sign(b.pagamento.saldoCentavos) - Math.sign(a.pagamento.saldoCentavos),
  )
  return (
    <>
      {cobrancas.map(item => (
        <Titulo
          key={item.fatura.id}
          item={item}
          nome={`Cobrança ${item.fatura.numero}`}
          apoio={`Faturas ${item.numerosDasFaturas.join(', ')}`}
        />
      ))}
      {abertasPrimeiro.map(item => (
        <Titulo
          key={item.fatura.id}
          item={item}
          nome={`Fatura ${item.fatura.numero ?? ''}`}
          apoio={item.fatura.descricao || mesBr(item.fatura.competencia)}
        >
          <Botao
            variante="secundario"
            className="self-start"
            icone={<FileText aria-hidden size={16} />}
            onClick={() => abrirSegundaVia(item, portal).then(erro => erro && notificar(erro, 'error'))}
          >
            2ª via
          </Botao>
        </Titulo>
      ))}
    </>
  )
}

export function PortalFinanceiroPage() {
  const { token = '' } = useParams()
  const [{ portal, erro }, setLido] = useState<{ portal?: Portal; erro?: string }>({})
  useEffect(() => {
    portalFinanceiro({ token }).then(
      lido => setLido({ portal: lido }),
      falha => setLido({ erro: `${motivoDoErro(falha)}.` }),
    )
  }, [token])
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
