/*
 * Lists the escort missions that useMinhasEscoltas finds for the signed-in person and lets them
 * work on one at a time. A single mission opens straight away; with several, a tap on a card sets
 * the open id and MissaoAberta takes the place of the list. Both layouts also mount a MissaoNaRua
 * for each mission accepted by estaNaRua, so what those missions ask of the phone does not depend
 * on which screen is showing.
 */
import { ChevronRight, Shield } from 'lucide-react'
import { useMemo } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import type { Escolta } from '../escolta/tipos'
import { estaNaRua, ROTULOS_DO_STATUS } from '../escolta/vocabulario'
import { MissaoAberta } from './MissaoAberta'
import { MissaoNaRua } from './MissaoNaRua'
import { useMinhasEscoltas } from './useMinhasEscoltas'
import { useVistoriasPorLigar } from './vistoriasPorLigar'

export function MinhaEscoltaPage() {
  const { uid, ator } = useAuth()
  // Without a uid nothing is rendered. The key remounts the whole subtree when the user changes,
  // so no state of one person carries over to the next.
  return uid ? <MissoesDe key={uid} uid={uid} nome={ator?.nome ?? ''} /> : null
}

function MissoesDe({ uid, nome }: { uid: string; nome: string }) {
  // Keeps one object identity while uid and nome stay the same, since autor is handed down to
  // several children.
  const autor = useMemo(() => ({ uid, nome }), [uid, nome])
  const { missoes, carregando, erro } = useMinhasEscoltas(uid)
  // Sem sinal, vale o que o aparelho tem.
  const abrindo = useTemServidor() ? carregando : carregando && !missoes.length
  const vistorias = useVistoriasPorLigar(uid, missoes)
  const { aberto, abrir, voltar } = useRegistroAberto('missao')
  // Built once because both returns below place it; leaving it out of either one would stop the
  // proof-of-life request on that screen.
  const naRua = missoes.filter(estaNaRua).map(missao => <MissaoNaRua key={missao.id} missao={missao} autor={autor} />)
  // The open id wins. If it matches no mission, a lone mission is used instead; with two missions
  // and no match the result is undefined and the list shows.
  const escolhida = missoes.find(({ id }) => id === aberto) ?? (missoes.length === 1 ? missoes[0] : undefined)

  // aoVoltar is passed only when there is more than one mission. With a single one, going back
  // would select the same mission again at once.
  if (escolhida)
    return (
      <Pagina>
        <MissaoAberta
          key={escolhida.id}
          missao={escolhida}
          autor={autor}
          vistorias={vistorias}
          {...(missoes.length > 1 && { aoVoltar: voltar })}
        />
        {naRua}
      </Pagina>
    )

  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        <TituloDaPagina titulo="Minha escolta" />
        {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as suas missões')} />}
        {abrindo && <Esqueleto linhas={2} altura="h-24" />}
        {!abrindo && !erro && !missoes.length && (
          <Vazio
            icone={<Shield />}
            titulo="Nenhuma escolta com você agora."
            dica="A missão aparece aqui quando a central põe você na guarnição, em Operações → Escoltas."
          />
        )}
        {!abrindo && missoes.map(missao => <CartaoDaMissao key={missao.id} missao={missao} aoAbrir={abrir} />)}
      </div>
      {naRua}
    </Pagina>
  )
}

/**
 * Parts without a value drop out of the second line: with no clienteNome, only the destination's
 * name, or else its address, is left, with no stray separator.
 */
function CartaoDaMissao({ missao, aoAbrir }: { missao: Escolta; aoAbrir: (id: string) => void }) {
  const { id, codigo, status, clienteNome, saidaPrevista, destino } = missao
  return (
    <button
      type="button"
      onClick={() => aoAbrir(id)}
      className="cartao flex min-h-20 items-center gap-3 text-left hover:bg-slate-50"
    >
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-2 font-semibold text-slate-900">
          {codigo || 'Escolta'}
          <Selo tom={status === 'planejada' ? 'atencao' : 'info'}>{ROTULOS_DO_STATUS[status]}</Selo>
        </span>
        <span className="block text-sm text-slate-600">
          {[clienteNome, destino.nome || destino.endereco].filter(Boolean).join(' · ')}
        </span>
        {saidaPrevista && <span className="block text-sm text-slate-600">Saída em {dataHoraBrAs(saidaPrevista)}</span>}
      </span>
      <ChevronRight aria-hidden size={20} className="shrink-0 text-slate-500" />
    </button>
  )
}
