/*
 * Lets the viewer pick a client, a post and a period, and shows what was done there in one of
 * three views. `PortalRondasPage` settles those choices and passes them to `Operacao`, which reads
 * the client's rounds and mounts just the view selected. Without a client there is nothing to
 * read, so a prompt to choose one takes the place of the views.
 */
import { onde } from '@nuvem/cliente/banco'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { tudoOQueValeu } from '@/data/passado/passado'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { usePostosComOsDeAntes } from '@/escalas/postos/usePostosComOsDeAntes'
import { BotaoDoRelatorio } from '@/rondas/baseamento/BotaoDoRelatorio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EscolhaOCliente } from '../EscolhaOCliente'
import { useQualCliente } from '../useQualCliente'
import { HistoricoDasRondas } from './HistoricoDasRondas'
import { OperacaoNosPostos } from './OperacaoNosPostos'
import { RondasDeAgora } from './RondasDeAgora'

/** O que a operação fez nos postos de um cliente: rondas, pontos base, visitas e checklists. */
export function PortalRondasPage() {
  const { clienteId, pedido, filtros } = useQualCliente()
  // The empty string stands for every post, and it is also what an unusable choice falls back to
  // below.
  const [{ posto: escolhido }, mudar] = useFiltrosDaTela({ posto: '' })
  const [periodo, mudarPeriodo] = usePeriodoRapido(7)
  const { data: todos, carregando, erro } = usePostosComOsDeAntes()
  // Looks at each client the post has ever had, not just the present one, so a post that moved
  // from one client to another is still offered to the first for the days that were theirs.
  const postos = todos.filter(posto => tudoOQueValeu(posto, 'clienteId').includes(clienteId))
  // O escolhido pode ser do cliente que se via antes; sem ler os postos não se sabe, e vale o que está no endereço.
  const posto = carregando || erro || postos.some(({ id }) => id === escolhido) ? escolhido : ''
  return (
    <Pagina>
      <TituloDaPagina />
      <FiltrosDaLista
        filtros={[...filtros, { rotulo: 'Posto', valor: posto, opcoes: postos, aoMudar: id => mudar({ posto: id }) }]}
        acoes={clienteId && <BotaoDoRelatorio deQuem={{ clienteId, postoId: posto, periodo }} />}
      />
      {clienteId ? (
        <>
          <PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />
          <Operacao key={clienteId} clienteId={clienteId} pedido={pedido} postoId={posto} periodo={periodo} />
        </>
      ) : (
        <EscolhaOCliente />
      )}
    </Pagina>
  )
}

/**
 * The keys are the values compared in `Operacao` and the texts are the labels shown, so renaming a
 * key means changing the comparisons with it.
 */
const VISTAS = { agora: 'Agora', feitas: 'Rondas feitas', visitas: 'Visitas e checklists' }

interface Props {
  clienteId: string
  pedido: { clienteId?: string }
  postoId: string
  periodo: { de: string; ate: string }
}

/**
 * Mounted with the client id as its key, so switching client discards the local state of the whole
 * subtree instead of carrying it over to the next one.
 */
function Operacao({ clienteId, pedido, postoId, periodo }: Props) {
  // One clock is handed to the views that depend on the time, so what they show in a render refers
  // to the same instant.
  const agora = useAgora()
  const [vista, mudarVista] = useVistaDaTela('vista', VISTAS)
  // Read whichever view is open, and filtered by client only; the post is applied later in
  // `RondasDeAgora`. A failure shows above any view, while the skeleton belongs to "agora" alone.
  const { data, carregando, erro } = useCollection('rondas', onde('clienteId', '==', clienteId))
  const daTela = { clienteId, postoId, periodo, agora }
  return (
    <>
      <Segmentos rotulo="O que ver" valor={vista} opcoes={VISTAS} aoMudar={mudarVista} />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas')} />}
      {vista === 'agora' && carregando && <Esqueleto linhas={4} altura="h-24" />}
      {vista === 'agora' && !carregando && !erro && <RondasDeAgora {...daTela} rondas={data} />}
      {vista === 'feitas' && <HistoricoDasRondas {...daTela} />}
      {vista === 'visitas' && <OperacaoNosPostos pedido={pedido} postoId={postoId} periodo={periodo} />}
    </>
  )
}
