/*
 * Lists open tickets for the posts of the chosen company, the oldest on top. Tickets are read
 * here, while the posts come from the panel; the two are joined by post id, which both filters the
 * list and gives the name shown beside the title. The card waits for both readings and disappears
 * when no ticket is left.
 */
import { onde } from '@nuvem/cliente/banco'
import { MessageSquareWarning } from 'lucide-react'
import { CHAMADO_ABERTO } from '@/campo/chamados/chamado'
import { paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

export function CartaoChamadosAbertos() {
  const { postos, postoNaEmpresa, leitura } = usePainel()
  const lidos = useColecaoConferida('chamados', onde('status', '==', CHAMADO_ABERTO))
  // The posts' state is included so that posts still loading show as a reading in progress, not as
  // an absence of tickets.
  const estado = estadoDasLeituras(lidos, leituraDosCadastros({ postos, leitura }))
  const postoDe = mapaPorId(postos ?? [])
  // A ticket whose post is not in the list is dropped, and so are all of them while postoNaEmpresa
  // is undefined. A missing creation date counts as 0 and therefore goes to the top. The sort acts
  // on the new array made by filter, not on the reading's own data.
  const chamados = lidos.data
    .filter(({ postoId }) => postoDe.has(postoId) && postoNaEmpresa?.({ postoId }))
    .sort((a, b) => (paraMs(a.criadoEm) ?? 0) - (paraMs(b.criadoEm) ?? 0))
  const janela = useJanelaDaLista(chamados.length)
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo="Chamados abertos"
        icone={<MessageSquareWarning />}
        leitura={estado}
        motivo="não consegui ler os chamados agora"
      />
    )
  if (!chamados.length) return null
  return (
    <MolduraDoCartao
      titulo={`${chamados.length} chamado(s) aberto(s)`}
      icone={<MessageSquareWarning />}
      tom="atencao"
      rodape="abertos pelos clientes no portal · o mais antigo primeiro"
      atalho={{ para: '/app/chamados', texto: 'abrir os chamados' }}
    >
      {chamados.slice(janela.inicio, janela.fim).map(({ id, titulo, postoId }) => (
        <LinhaDoCartao key={id} tom="atencao">
          <b>{titulo}</b>
          <TextoApagado> · {postoDe.get(postoId)?.nome}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
