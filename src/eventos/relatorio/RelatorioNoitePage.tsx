import { noServidor } from '@nuvem/cliente/funcoes'
import { FileText, TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { QuadroDoPapel } from '@/data/papel/QuadroDoPapel'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { montarModeloDoRelatorio } from './modeloDoRelatorio'
import { esconderFotosQueFalham, papelDoRelatorioDaNoite } from './papelDoRelatorio'
import { normalizarRelatorio } from './relatorio'
import type { RelatorioParaACasa } from './servidor/relatorioNaMesa'

const relatorioNoitePublico = noServidor<typeof import('./servidor/relatorioNoitePublico.funcao')>(
  'relatorioNoitePublico',
  { prazoMs: 60_000 },
)

function papelDaCasa({ fechamento, marca, textos, ...daNoite }: RelatorioParaACasa, eventoId: string): string {
  const modelo = montarModeloDoRelatorio({
    ...daNoite,
    fechamento: normalizarRelatorio(fechamento, eventoId),
    nomeEmpresa: marca.empresa,
    textos,
  })
  const { empresa, cor, logo, slogan, cnpj, endereco } = marca
  return papelDoRelatorioDaNoite({
    modelo,
    layout: { nomeExibicao: empresa, corPrimaria: cor || null, logoDataUrl: logo, slogan },
    empresa: { nome: empresa, cnpj, endereco },
    textos,
  })
}

/** O relatório que a casa abre pelo link, sem conta. */
export function RelatorioNoitePage() {
  const { orgId = '', eventoId = '', token = '' } = useParams()
  const [lido, setLido] = useState<{ titulo: string; html: string } | null>(null)
  const [erro, setErro] = useState('')
  useEffect(() => {
    let largado = false
    setLido(null)
    setErro('')
    relatorioNoitePublico({ orgId, eventoId, token }).then(
      relatorio => {
        if (largado) return
        const { localNome, data } = relatorio.evento
        setLido({ titulo: `Relatório — ${localNome} · ${diaBr(data)}`, html: papelDaCasa(relatorio, eventoId) })
      },
      falha => largado || setErro(mensagemDoLink(falha, 'Não foi possível abrir o relatório.')),
    )
    return () => {
      largado = true
    }
  }, [orgId, eventoId, token])

  if (!lido)
    return (
      <main className="flex min-h-dvh items-center justify-center bg-slate-50 p-4">
        {erro ? (
          <div role="alert" className="cartao flex max-w-md flex-col items-center gap-3 p-6 text-center">
            <TriangleAlert aria-hidden size={28} className="text-amber-600" />
            <p>{erro}</p>
          </div>
        ) : (
          <div className="w-full max-w-3xl">
            <Esqueleto linhas={6} altura="h-12" />
          </div>
        )}
      </main>
    )

  function salvarEmPdf({ html }: NonNullable<typeof lido>) {
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    setErro(abrirPapel(html, 'o relatório', janela, esconderFotosQueFalham) ?? '')
  }
  return (
    <main className="flex h-dvh flex-col bg-slate-100">
      <header className="flex items-center gap-2 border-b border-slate-200 bg-white px-4 py-2">
        <FileText aria-hidden size={18} className="shrink-0 text-slate-500" />
        <h1 className="min-w-0 flex-1 truncate text-sm font-semibold text-slate-900">{lido.titulo}</h1>
        <Botao onClick={() => salvarEmPdf(lido)}>Salvar em PDF</Botao>
      </header>
      {erro && (
        <p role="alert" className="bg-amber-50 px-4 py-2 text-sm text-amber-950">
          {erro}
        </p>
      )}
      <QuadroDoPapel
        titulo="Relatório da noite"
        html={lido.html}
        aoCarregar={esconderFotosQueFalham}
        className="min-h-0 w-full flex-1"
      />
    </main>
  )
}
