/*
 * Lists the PIX and phone changes that are waiting for a decision and lets someone with the right
 * to change PIX approve or refuse them. Both decisions run through decidir, which marks the record
 * being handled and hands the work to gravar; the questions are asked inside that work, before the
 * server is called. Viewers without the right see the same list with a notice in place of the
 * buttons.
 */
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { dataHoraBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { trocaPix } from '@/sessao/permissoes/direitos'
import { acaoDoPrestador } from './acaoDoPrestador'
import { fotosAComparar } from './fotosDoPedido'
import {
  detalhesDoPedido,
  donoDaChavePedida,
  perguntaDaChaveDeOutro,
  perguntaDeAprovar,
  perguntaDeRecusar,
} from './perguntasDosPedidos'
import { AVISO_DE_QUEM_TROCA_PIX } from './pixDoPrestador'
import { Retrato } from './Retrato'
import { usePrimeiros } from './usePrimeiros'

export function PedidosPendentes({ prestadores }: { prestadores: readonly Prestador[] }) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Id of the record being decided, or empty. It only chooses which row shows "Decidindo…"; the
  // buttons of all rows are disabled by gravando.
  const [decidindo, setDecidindo] = useState('')
  // Oldest request first. The filter creates a new array, so sorting in place leaves the prop
  // alone, and it is also what makes the non-null assertions on alteracaoPendente below hold.
  const pedidos = prestadores
    .filter(p => p.alteracaoPendente)
    .sort((a, b) => (a.alteracaoPendente!.em < b.alteracaoPendente!.em ? -1 : 1))
  const { aVista, botaoDoResto } = usePrimeiros(pedidos)
  // Must stay below the hooks: React needs the same hooks on each render, and the list can go from
  // empty to filled while the page is open.
  if (!pedidos.length) return null
  const decide = !!ator && trocaPix(ator)

  // The fazer callback resolves to the sentence that reports success, or to null when the person
  // backs out of a question and nothing was sent.
  async function decidir(ficha: Prestador, fazer: () => Promise<string | null>, oQue: string) {
    setDecidindo(ficha.id)
    await gravar(fazer, oQue)
    setDecidindo('')
  }
  const aprovar = (ficha: Prestador) =>
    decidir(
      ficha,
      async () => {
        // Looks through the whole list received, not just the pending records, since the requested
        // key may belong to someone with no request open. When an owner is found, an extra
        // question comes before the usual one, and declining either ends the approval.
        const outro = donoDaChavePedida(ficha, prestadores)
        if (outro && !(await pedirConfirmacao(perguntaDaChaveDeOutro(ficha, outro)))) return null
        if (!(await pedirConfirmacao(perguntaDeAprovar(ficha)))) return null
        // Sends the em of the request as it was on screen, so the call names that particular
        // request and not merely the person.
        await acaoDoPrestador({
          acao: 'aprovarPedido',
          prestadorId: ficha.id,
          pedidoEm: ficha.alteracaoPendente!.em,
        })
        return `Troca de ${primeiroNome(ficha.nome)} aprovada.`
      },
      'aprovar a troca',
    )
  const recusar = (ficha: Prestador) =>
    decidir(
      ficha,
      async () => {
        // A cancelled question gives no text and falls to an empty string, so it leaves by the
        // same exit as a reason that is too short. Length is measured after trimming: "  não "
        // counts 3 and is dropped, while "não dá" counts 6 and goes on.
        const motivo = (await pedirTexto(perguntaDeRecusar(ficha)))?.trim() ?? ''
        if (motivo.length < 5) return null
        const pedidoEm = ficha.alteracaoPendente!.em
        await acaoDoPrestador({ acao: 'recusarPedido', prestadorId: ficha.id, pedidoEm, motivo })
        return 'Pedido recusado — o cadastro continua como estava.'
      },
      'recusar o pedido',
    )

  // The title counts all the requests, while the list draws only those that usePrimeiros puts in
  // view. The line under each name keeps the details whose label ends in "nova" or "novo", so
  // rewording those labels in detalhesDoPedido would make the new values disappear from here.
  return (
    <Cartao>
      <CabecalhoDoCartao apoio="Até alguém decidir, os pagamentos seguem na chave e no telefone atuais.">
        Trocas de PIX e telefone pedidas pelo link ({pedidos.length})
      </CabecalhoDoCartao>
      {!decide && <Aviso gravidade="info">{AVISO_DE_QUEM_TROCA_PIX}</Aviso>}
      <ul className="divide-y divide-slate-100">
        {aVista.map(ficha => (
          <li key={ficha.id} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
            <div className="flex gap-3">
              {fotosAComparar(ficha).map(({ deQuem, url }) => (
                <figure key={deQuem} className="flex flex-col items-center gap-1 text-xs text-slate-600">
                  <Retrato nome={ficha.nome} url={url} tamanho={56} />
                  <figcaption>{url ? deQuem : `${deQuem}: sem foto`}</figcaption>
                </figure>
              ))}
            </div>
            <div className="min-w-0 flex-1 basis-56 text-sm">
              <p className="font-medium text-slate-900">{ficha.nome}</p>
              <p className="text-slate-600 tabular-nums">
                {detalhesDoPedido(ficha)
                  .filter(({ rotulo }) => rotulo.endsWith('nova') || rotulo.endsWith('novo'))
                  .map(({ rotulo, valor }) => `${rotulo}: ${valor}`)
                  .join(' · ')}
              </p>
              <p className="text-xs text-slate-600">{dataHoraBr(ficha.alteracaoPendente!.em)}</p>
            </div>
            {decide && (
              <div className="flex gap-2">
                <Botao variante="secundario" disabled={gravando} onClick={() => void recusar(ficha)}>
                  Recusar
                </Botao>
                <Botao disabled={gravando} onClick={() => void aprovar(ficha)}>
                  {decidindo === ficha.id ? 'Decidindo…' : 'Aprovar'}
                </Botao>
              </div>
            )}
          </li>
        ))}
      </ul>
      {botaoDoResto}
    </Cartao>
  )
}
