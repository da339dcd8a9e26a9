/*
 * Shows a client the report of a visit to one post, opened by link. RelatorioComCodigo handles
 * access with the calls in visitaPeloLink and only then renders Relatorio with the data received.
 * The screen is drawn with React components, while printing builds a separate HTML document from
 * the same data through relatorioDaVisitaNoPosto, so a change to the content may be needed in both
 * places.
 */
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { formatarKm } from '@/frota/regras/valores'
import { lerAcao } from '../../checklists/acoes'
import { RelatorioDoChecklist } from '../../checklists/relatorio/RelatorioDoChecklist'
import { fotosDoItem, horaDaVisita } from '../../visitar/visitaEstado'
import { CabecaDoRelatorio } from './CabecaDoRelatorio'
import { imagemDaAssinatura, relatorioDaVisitaNoPosto } from './papelDaVisita'
import { LinhaDoTempo, NumerosDaVisita, PassosDaVisita } from './partesDaVisita'
import { RelatorioComCodigo } from './RelatorioComCodigo'
import { useFotosDoLink } from './useFotosDoLink'
import { type RelatorioPublicoDaVisita, visitaPeloLink } from './visitaPeloLink'

/** O relatório da visita a um posto, como o cliente o abre. */
export const RelatorioDaVisitaPage = () => (
  <RelatorioComCodigo {...visitaPeloLink}>{relatorio => <Relatorio {...relatorio} />}</RelatorioComCodigo>
)

const Secao = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section>
    <h2 className="mb-2 text-base font-semibold text-slate-900">{titulo}</h2>
    {children}
  </section>
)

function Relatorio(relatorio: RelatorioPublicoDaVisita) {
  const { exec, postoId, postoNome, cliente, marca, fotos, videos, checklist, kmAteOLocal } = relatorio
  const notify = useToast()
  // Photos and videos share one map, and a video would win if a path were in both. `janela` comes
  // from the same hook as `mostrar` and has to be rendered too, which happens at the end of the
  // page.
  const { mostrar, janela } = useFotosDoLink({ ...fotos, ...videos })
  const [visita] = exec.visitas
  // Stays below the hooks: leaving before them would change how many run between renders, which
  // React does not allow.
  if (!visita) return null
  const { obrigacoes, observacoes = [], resumo, assinaturaResponsavel: assinatura } = visita
  // Empty when nobody signed or the image cannot be found. In the second case the name and role
  // are still shown, just without the picture.
  const rubrica = assinatura && imagemDaAssinatura(assinatura.dataUrl, fotos)

  function imprimir() {
    // The tab is opened straight from the click, before the HTML is built, because browsers tend
    // to block windows opened outside a user's gesture. When the paper uses the current screen, no
    // tab is needed.
    const aba = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      // The order holds only this post, so the paper leaves out the line with its place in the
      // route, which needs more than one. The address of this page is printed as the link to the
      // report.
      const html = relatorioDaVisitaNoPosto({ ...relatorio, ordemDosPostos: [postoId], link: location.href })
      const erro = abrirPapel(html, 'o relatório', aba)
      // abrirPapel reports a failure by returning its message, so it does not reach the catch.
      if (erro) notify(erro, 'error')
    } catch (erro) {
      // If building the document throws, the tab already opened would stay blank, so it is closed
      // before the message is shown.
      aba?.close()
      notify((erro as Error).message || 'Não consegui montar o PDF.', 'error')
    }
  }

  return (
    <div className="flex flex-col gap-6">
      <CabecaDoRelatorio
        marca={marca}
        titulo={`Visita a ${postoNome}`}
        detalhes={[
          cliente.nome,
          diaBr(exec.data),
          exec.supervisorNome,
          kmAteOLocal !== null && `${formatarKm(kmAteOLocal)} até o local`,
        ]}
        aoImprimir={imprimir}
      />
      <NumerosDaVisita visita={visita} />
      {resumo?.trim() && (
        <blockquote className="border-l-4 border-emerald-600 pl-4 whitespace-pre-line text-slate-800">
          {resumo}
        </blockquote>
      )}
      <Secao titulo="O que foi feito">
        <PassosDaVisita visita={visita} />
      </Secao>
      {observacoes.length > 0 && (
        <Secao titulo={`Ocorrências (${observacoes.length})`}>
          <ul className="flex flex-col gap-3">
            {observacoes.map(achado => (
              <li key={achado.em} className="border-l-4 border-amber-500 pl-3">
                <p className="whitespace-pre-line text-slate-900">
                  <b className="tabular-nums">{horaDaVisita(achado.em)}</b> {achado.texto}
                </p>
                <div className="mt-2 flex flex-wrap gap-2">
                  {fotosDoItem(achado).map(caminho => mostrar.foto(caminho, achado.texto))}
                </div>
              </li>
            ))}
          </ul>
        </Secao>
      )}
      {obrigacoes.length > 0 && (
        <Secao titulo="Fotos do posto">
          <div className="flex flex-wrap gap-2">
            {obrigacoes.flatMap(obrigacao =>
              fotosDoItem(obrigacao).map(caminho => mostrar.foto(caminho, obrigacao.nome)),
            )}
          </div>
        </Secao>
      )}
      {checklist && (
        <Secao titulo={checklist.execucao.checklistNome}>
          <RelatorioDoChecklist
            execucao={checklist.execucao}
            acoes={checklist.tratativas.map(tratativa => lerAcao(tratativa))}
            mostrar={mostrar}
          />
        </Secao>
      )}
      <Secao titulo="Linha do tempo">
        <LinhaDoTempo visita={visita} />
      </Secao>
      {assinatura && (
        <figure>
          {rubrica && <img src={rubrica} alt="Assinatura do responsável" className="h-20" />}
          <figcaption className="text-sm text-slate-600">
            {[assinatura.nome, assinatura.cargo].filter(Boolean).join(' · ')}
          </figcaption>
        </figure>
      )}
      {janela}
    </div>
  )
}
