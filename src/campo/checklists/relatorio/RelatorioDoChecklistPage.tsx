import { Printer } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { PortaoDoRelatorio } from '@/shell/relatorios/PortaoDoRelatorio'
import { apagarSessaoDoRelatorio, lerSessaoDoRelatorio } from '@/shell/relatorios/sessao'
import { duracaoEntre } from '../resumos'
import {
  abrirRelatorioDoChecklistPublico,
  confirmarCodigoDoChecklistPublico,
  pedirCodigoDoChecklistPublico,
  type RelatorioPublico,
} from './chamadas'
import { papelDoChecklist } from './checklistDocumento'
import { type ComoMostrar, RelatorioDoChecklist } from './RelatorioDoChecklist'

type Estado =
  { passo: 'lendo' | 'portao' } | { passo: 'erro'; frase: string } | { passo: 'aberto'; dados: RelatorioPublico }

/** O relatório de um checklist, aberto pelo link do e-mail por quem provou o endereço. */
export function RelatorioDoChecklistPage() {
  const { token = '' } = useParams()
  const [sessao, setSessao] = useState(lerSessaoDoRelatorio)
  const [estado, setEstado] = useState<Estado>({ passo: 'lendo' })

  useEffect(() => {
    let saiu = false
    const mostrar = (novo: Estado) => saiu || setEstado(novo)
    mostrar({ passo: 'lendo' })
    abrirRelatorioDoChecklistPublico(token, sessao).then(
      ({ relatorio }) => mostrar(relatorio ? { passo: 'aberto', dados: relatorio } : { passo: 'portao' }),
      (erro: Error) => {
        const { code } = (erro.cause ?? {}) as { code?: string }
        if (code !== 'permission-denied') return mostrar({ passo: 'erro', frase: erro.message })
        apagarSessaoDoRelatorio()
        mostrar({ passo: 'portao' })
      },
    )
    return () => {
      saiu = true
    }
  }, [token, sessao])

  if (estado.passo === 'portao')
    return (
      <PortaoDoRelatorio
        pedirCodigo={email => pedirCodigoDoChecklistPublico(token, email)}
        confirmar={(email, codigo) => confirmarCodigoDoChecklistPublico(token, email, codigo)}
        aoEntrar={setSessao}
      />
    )
  return (
    <main className="mx-auto min-h-dvh w-full max-w-3xl bg-white p-4 sm:p-8">
      {estado.passo === 'lendo' && <Esqueleto linhas={8} altura="h-10" />}
      {estado.passo === 'erro' && <Vazio titulo="O relatório não abriu" dica={estado.frase} />}
      {estado.passo === 'aberto' && <Relatorio {...estado.dados} />}
    </main>
  )
}

function Relatorio({ execucao, acoes, enderecos, marca }: RelatorioPublico) {
  const notify = useToast()
  const [grande, setGrande] = useState<{ titulo: string; endereco: string } | null>(null)
  const { checklistNome, postoNome, clienteNome, em, inicioEm, funcionarioNome } = execucao
  const duracao = duracaoEntre(inicioEm, em)

  const mostrar: ComoMostrar = {
    foto(caminho, titulo) {
      const endereco = enderecos[caminho]
      const espera = 'grid size-28 place-items-center rounded-md bg-slate-100 p-2 text-center text-xs text-slate-600'
      if (!endereco)
        return (
          <span key={caminho} className={espera}>
            a foto ainda está chegando
          </span>
        )
      return (
        <button key={caminho} type="button" onClick={() => setGrande({ titulo, endereco })}>
          <img
            src={endereco}
            alt={titulo.endsWith('depois da correção') ? 'Depois da correção' : titulo}
            loading="lazy"
            className="size-28 rounded-md object-cover"
          />
        </button>
      )
    },
    video(caminho, titulo) {
      const endereco = enderecos[caminho]
      if (!endereco) return null
      return (
        // biome-ignore lint/a11y/useMediaCaption: gravado na hora, na rua, não tem legenda.
        <video
          key={caminho}
          src={endereco}
          aria-label={titulo}
          controls
          playsInline
          preload="metadata"
          className="h-40 rounded-md"
        />
      )
    },
  }

  function imprimir() {
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    const html = papelDoChecklist({ execucao, fotos: enderecos, tratativas: acoes, link: location.href, marca })
    const erro = abrirPapel(html, 'o relatório do checklist', janela)
    if (erro) notify(erro, 'error')
  }

  return (
    <div className="flex flex-col gap-5">
      <header className="flex flex-wrap items-center gap-4 border-b border-slate-200 pb-4">
        {marca.logoDataUrl && <img src={marca.logoDataUrl} alt="" className="h-12 max-w-40 object-contain" />}
        <div className="min-w-0 flex-1">
          <p className="text-sm text-slate-600">{marca.empresa}</p>
          <h1 className="text-xl font-semibold text-slate-900">{checklistNome}</h1>
          <p className="text-sm text-slate-600">
            {[
              postoNome || clienteNome,
              [diaBr(em), horaDoInstante(em)].filter(Boolean).join(' às '),
              funcionarioNome,
              duracao && `em ${duracao}`,
            ]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </div>
        <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
          Imprimir
        </Botao>
      </header>
      <RelatorioDoChecklist execucao={execucao} acoes={acoes} mostrar={mostrar} />
      <Janela open={!!grande} size="lg" title={grande?.titulo} onClose={() => setGrande(null)}>
        {grande && <img src={grande.endereco} alt={grande.titulo} className="mx-auto max-h-[75dvh]" />}
      </Janela>
    </div>
  )
}
