/*
 * Renders the accountant's dashboard for the current company: its health level, the causes behind
 * it and the lots still open. useSaudeDaEmpresa merges the state of five reads, reduces their data
 * to counts and lets saudeDaCentral decide the level and the order of the causes. The component
 * then maps that result to a badge, notices and links. Open lots come from a separate read, which
 * has no say in the health level.
 */
import { onde } from '@nuvem/cliente/banco'
import { diasUteisEntre } from '@/data/calendario/diasUteis'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { AGENDA } from '../agenda/obrigacoes'
import { useAtualizacoesDaLei } from '../atualizacoes/useAtualizacoesDaLei'
import { useArea } from '../entrar/area'
import { TextoComSiglas } from '../pecas/BalaoDaSigla'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { LinkDaArea, TelaDaCentral } from '../pecas/TelaDaCentral'
import { SITUACOES_DA_VEZ, SOLICITACOES } from '../pedidos/solicitacao'
import { AvisoDaLinhaDeBase } from '../publicar/AvisoDaLinhaDeBase'
import { ListaDeLotes } from '../publicar/ListaDeLotes'
import { useLotesEmAberto, useOpcoesDaEmpresa } from '../publicar/leiturasDaEmpresa'
import { DIVERGENCIAS } from '../valores/tipos'
import { type ObrigacaoDaSaude, propostaParada, revisaoVencida, type SaudeDaCentral, saudeDaCentral } from './saude'

/**
 * The two levels that carry no verdict share the neutral tone, so an unfinished or failed read
 * does not look like good news.
 */
const TONS: Record<SaudeDaCentral['nivel'], Tom> = {
  conferindo: 'neutro',
  sem_leitura: 'neutro',
  critico: 'grave',
  atencao: 'atencao',
  ok: 'ok',
}

function useSaudeDaEmpresa() {
  const { orgId, empresaId, vinculo } = useArea()
  const opcoes = useOpcoesDaEmpresa()
  const agenda = useDadosDaEmpresa<ObrigacaoDaSaude & { id: string }>(AGENDA, orgId, empresaId)
  // The query itself keeps just the open ones, so the length of the result is already the count
  // the health rules need.
  const divergencias = useDadosDaEmpresa(DIVERGENCIAS, orgId, empresaId, onde('situacao', '==', 'aberta'))
  const comOContador = onde('situacao', 'in', SITUACOES_DA_VEZ.contador)
  const pedidos = useDadosDaEmpresa(SOLICITACOES, orgId, empresaId, comOContador)
  const daLei = useAtualizacoesDaLei()
  const { carregando, erro } = estadoDasLeituras(opcoes, agenda, divergencias, pedidos, daLei)
  // An error wins over loading when both are reported. A contract counts as lacking classification
  // when it bills this month and has no servicoId.
  const saude = saudeDaCentral({
    leitura: erro ? 'erro' : carregando ? 'carregando' : 'pronta',
    pendenciasQueParamNotaHoje: opcoes.aConfirmarHoje.length,
    contratosSemEnquadramentoNoMes: opcoes.contratos.filter(um => um.faturaNoMes && !um.servicoId).length,
    divergenciasAbertas: divergencias.dados.length,
    pedidosEsperando: pedidos.dados.length,
    propostasParadas: daLei.esperando.filter(({ criadaEm }) => propostaParada(criadaEm, hoje())).length,
    revisoesDeFonteVencidas: daLei.valores.filter(valor => revisaoVencida(valor, hoje())).length,
    obrigacoes: agenda.dados,
    centralOrfa: opcoes.centralOrfa,
    comecouEm: vinculo.desde,
    hoje: hoje(),
    // Working days are passed in as a function, which lets the health rules run in tests with a
    // fixed day.
    diasUteisAte: dia => diasUteisEntre(hoje(), dia),
  })
  // The health text carries just the number of items to confirm; the list is returned as well so
  // the panel can name them.
  return { saude, erro, aConfirmar: opcoes.aConfirmarHoje }
}

export function PainelDoContador() {
  const { saude, erro, aConfirmar } = useSaudeDaEmpresa()
  const lotes = useLotesEmAberto()
  // The screen shows one error at a time, that of the health reads first. A cause pointing to
  // 'painel' gets no link because the reader is already there, and the section of open lots
  // disappears when there are none.
  return (
    <TelaDaCentral tela="painel" erro={erro ?? lotes.erro}>
      <AvisoDaLinhaDeBase />
      <Cartao>
        <CartaoTitulo acoes={<Selo tom={TONS[saude.nivel]}>{saude.titulo}</Selo>}>Como está a empresa</CartaoTitulo>
        <div className="flex flex-col gap-2 text-sm text-slate-600">
          {saude.nivel === 'conferindo' && <Esqueleto altura="h-10" />}
          {saude.nivel === 'ok' && 'Nenhuma obrigação vencendo, nenhum pedido e nenhuma divergência à sua espera.'}
          {saude.causas.map(({ nivel, tela, filtro, texto }) => (
            <Aviso
              key={texto}
              gravidade={nivel === 'critico' ? 'impede' : 'atencao'}
              acoes={
                tela !== 'painel' && (
                  <LinkDaArea tela={tela} filtro={filtro}>
                    Abrir
                  </LinkDaArea>
                )
              }
            >
              <TextoComSiglas texto={texto} />
            </Aviso>
          ))}
          {aConfirmar.length > 0 &&
            `A confirmar pelo administrador, na configuração fiscal do cliente: ${aConfirmar.join('; ')}.`}
        </div>
      </Cartao>
      {lotes.dados.length > 0 && (
        <section>
          <CartaoTitulo>O que ainda não vale</CartaoTitulo>
          <ListaDeLotes lotes={lotes.dados} />
        </section>
      )}
    </TelaDaCentral>
  )
}
