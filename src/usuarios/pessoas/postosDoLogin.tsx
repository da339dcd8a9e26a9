/*
 * Two panels for accounts tied to postos: one chooses which postos a client login sees in the
 * portal, the other explains what a phone kept at a posto will show. The chooser holds no state:
 * each click computes a new list and hands it to aoMudar, and the screen changes when the parent
 * passes that list back as escolhidos. The second panel only turns its props into text.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente } from '@/cadastro/tipos'
import { alternar } from '@/data/empresa/alternar'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Posto } from '@/escalas/tipos'
import { Fichas } from '../modulos/Fichas'

interface PropsDosPostos {
  clienteId: string
  postos: readonly Posto[]
  escolhidos: readonly string[]
  aoMudar: (postos: string[]) => void
}

/** Para o login de um cliente: quais postos dele aparecem no portal. */
export function PostosDoPortal({ clienteId, postos, escolhidos, aoMudar }: PropsDosPostos) {
  // Only active postos of this client become options. escolhidos is not filtered, so the wording
  // further down counts marked ids, not the options on screen.
  const doCliente = postos.filter(posto => posto.clienteId === clienteId && postoAtivo(posto))
  // With nothing to choose from, the whole section goes away, button included.
  if (!doCliente.length) return null
  // One marked gives "este posto", three give "estes 3 postos". The zero case is never shown,
  // because the paragraph switches to another sentence.
  const quais = escolhidos.length === 1 ? 'este posto' : `estes ${escolhidos.length} postos`
  return (
    <section className="flex flex-col gap-2">
      <h5 className="font-medium text-slate-900">Postos que este acesso enxerga no portal</h5>
      <Fichas
        rotulo="Postos do portal"
        opcoes={doCliente}
        escolhidos={escolhidos}
        aoAlternar={id => aoMudar(alternar(escolhidos, id))}
      />
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 basis-64 text-xs leading-4 text-slate-600">
          {escolhidos.length
            ? `Vê SOMENTE ${quais} — rondas, quadro do dia e equipe ao vivo dos demais somem (o servidor também barra).`
            : 'Nada marcado = vê TODOS os postos do cliente (com filtro para alternar no portal).'}
        </p>
        <Botao variante="escritorio" disabled={!escolhidos.length} onClick={() => aoMudar([])}>
          Todos
        </Botao>
      </div>
    </section>
  )
}

/** Para o telefone que fica no posto: o que aparece nele. */
export function LoginDoPosto({ posto, cliente }: { posto: Posto; cliente: Cliente | undefined }) {
  // A posto without a client is accepted: the heading then says "Sem cliente" and the tasks are
  // described as "gerais".
  return (
    <div className="rounded-lg border border-sky-200 bg-sky-50 px-3 py-2.5 text-sm leading-5 text-sky-950">
      <p className="font-medium">
        🔗 {cliente ? `Cliente ${cliente.nome}` : 'Sem cliente'} → Posto {posto.nome} → este login
      </p>
      <p>
        No celular que entrar com este login vai aparecer: <b>as rondas do posto {posto.nome}</b>, as tarefas{' '}
        <b>{cliente ? `do cliente ${cliente.nome}` : 'gerais'}</b> e o <b>ponto compartilhado</b> (qualquer colaborador
        bate e o rosto identifica quem é). Nada de outros clientes aparece.
      </p>
    </div>
  )
}
