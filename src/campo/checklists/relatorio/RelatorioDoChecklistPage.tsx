/*
 * Shows a checklist report opened through a link and lets the reader print it. RelatorioComCodigo
 * obtains the report and passes it to the inner component, which uses the photo addresses that
 * came with it both on screen and on paper.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { CabecaDoRelatorio } from '../../acompanhar/relatorio/CabecaDoRelatorio'
import { RelatorioComCodigo } from '../../acompanhar/relatorio/RelatorioComCodigo'
import { useFotosDoLink } from '../../acompanhar/relatorio/useFotosDoLink'
import { duracaoEntre } from '../resumos'
import { checklistPeloLink, type RelatorioPublico } from './chamadas'
import { papelDoChecklist } from './checklistDocumento'
import { RelatorioDoChecklist } from './RelatorioDoChecklist'

export const RelatorioDoChecklistPage = () => (
  <RelatorioComCodigo {...checklistPeloLink}>{relatorio => <Relatorio {...relatorio} />}</RelatorioComCodigo>
)

function Relatorio({ execucao, acoes, enderecos, marca }: RelatorioPublico) {
  const notify = useToast()
  // `janela` is a node that must be rendered below along with the report, as it belongs to the
  // same hook as `mostrar`.
  const { mostrar, janela } = useFotosDoLink(enderecos)
  const { checklistNome, postoNome, clienteNome, em, inicioEm, funcionarioNome } = execucao
  const duracao = duracaoEntre(inicioEm, em)

  // No waiting is needed because the photo addresses are already in hand, so the window opens and
  // is filled within the same click. The current page address goes into the document, where it
  // tells readers of the paper where to watch the videos.
  function imprimir() {
    const aba = papelNaPropriaTela() ? null : window.open('', '_blank')
    const html = papelDoChecklist({ execucao, fotos: enderecos, tratativas: acoes, link: location.href, marca })
    const erro = abrirPapel(html, 'o relatório do checklist', aba)
    if (erro) notify(erro, 'error')
  }

  return (
    <div className="flex flex-col gap-5">
      <CabecaDoRelatorio
        marca={marca}
        titulo={checklistNome}
        detalhes={[
          postoNome || clienteNome,
          [diaBr(em), horaDoInstante(em)].filter(Boolean).join(' às '),
          funcionarioNome,
          duracao && `em ${duracao}`,
        ]}
        aoImprimir={imprimir}
      />
      <RelatorioDoChecklist execucao={execucao} acoes={acoes} mostrar={mostrar} />
      {janela}
    </div>
  )
}
