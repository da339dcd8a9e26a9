/*
 * Draws the panel's queues of pending work as a grid of cards, each with a count, its first rows
 * and links into other tabs. Some lists arrive ready in the props; the open requests are read here
 * with a hook, and the urgent purchases, idle items and CA certificates are derived from cadastro
 * on each render. Lists are filtered and ordered first and cut only when drawn, so a count covers
 * the whole list. Loading flags and nulls keep a list that could not be read apart from an empty
 * one.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useRequisicoesAbertas } from '../../dados/leiturasDoAlmox'
import { estoqueParado, listaDeCompra, ordemDaListaDeCompra } from '../../dados/listaDeCompra'
import { itensDeEpiComCa, type PosseComPosto } from '../../dados/quemTemOQue'
import type { PessoaDoEpi } from '../../epi/pessoasDoEpi'
import { MiniaturaDoItem } from '../../itens/MiniaturaDoItem'
import { dataDoAlmox, quantidadeComUnidade } from '../../itens/textosDoItem'
import type { PropsDaAbaDoAlmox } from '../../pagina/abas'
import { ordemDasRequisicoes, tempoDesde } from '../../requisitar/requisicoes'
import { diaDoDocumento } from '../../saldos/documentosQueValem'
import { contraparteDoDocumento } from '../../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado } from '../../tiposDoMaterial'
import { CartaoDeFila, LinhaDaFila } from './CartaoDeFila'

/**
 * Rows drawn per card. The count comes from the uncut list, so 12 open requests show 12 above 5
 * rows. The "Chegaram depois" card is the exception: it draws its whole list and has no link to a
 * fuller view.
 */
const A_VISTA = 5
/**
 * Feeds both estoqueParado and the card's explanation, so the text cannot drift from the rule.
 */
const DIAS_PARADO = 90

interface Props extends PropsDaAbaDoAlmox {
  hoje: Dia
  /**
   * Instant against which the age of each open request is written; hoje is a calendar day and
   * could not give hours.
   */
  agoraMs: number
  /**
   * May be empty: the calculations then receive undefined in its place, while the links to the
   * reports pass it on as it is.
   */
  localId: string
  consumo: ReadonlyMap<string, number>
  /** Por quem tem. */
  atrasados: readonly PosseComPosto[]
  /** Nulas quando não se conseguiu ler as pessoas. */
  comTroca: readonly PessoaDoEpi[] | null
  /**
   * An empty list removes its card altogether, while the other queues stay on screen with their
   * empty text.
   */
  chegaram: readonly DocumentoDoAlmoxarifado[]
  lendoDocumentos: boolean
  /**
   * Puts two cards in the loading state, the overdue returns and the EPI swaps; lendoDocumentos
   * does so for the purchases.
   */
  lendoPosses: boolean
}

/** O trabalho que espera alguém, o mais apertado primeiro. */
export function FilasDoPainel(props: Props) {
  const { cadastro, irPara, hoje, agoraMs, localId, consumo, atrasados, chegaram } = props
  const { lendoDocumentos, lendoPosses } = props
  const { itens, itensPorId, saldos } = cadastro
  // On an error the card gets a null count and a message with the reason, because a zero would
  // read as nothing waiting.
  const { data: abertas, carregando, erro } = useRequisicoesAbertas()
  // toSorted returns a new array, so the list held by the hook is not reordered during a render.
  const requisicoes = abertas.toSorted(ordemDasRequisicoes)
  // Only urgent lines stay, and the filter yields a fresh array for the in-place sort to change.
  // The card turns from atencao to grave when at least one line, drawn or not, has a disponivel of
  // 0 or less.
  const aComprar = listaDeCompra(itens, saldos, consumo, localId || undefined)
    .filter(({ urgente }) => urgente)
    .sort(ordemDaListaDeCompra)
  // Keeps the order estoqueParado gives. A null dias is written as "nunca saiu" instead of a
  // number of days.
  const parados = estoqueParado(itens, saldos, hoje, DIAS_PARADO, localId || undefined)
  // Valid certificates leave, and the rest go by ascending dias. A null dias becomes -Infinity, so
  // 12, null and -5 end as null, -5, 12. Two nulls subtract to NaN, which sort treats as a tie, so
  // they keep their relative order.
  const certificados = itensDeEpiComCa(itens, hoje)
    .filter(({ situacao }) => situacao !== 'valido')
    .sort((a, b) => (a.dias ?? -Infinity) - (b.dias ?? -Infinity))
  // A null comTroca gives undefined here, and the card shows a null count and says the people
  // could not be read; an empty array gives 0 and the usual empty text. The map builds a new
  // array, so sorting leaves the prop alone. Whoever has more overdue swaps comes first, and
  // someone without ficha counts as zero.
  const trocas = props.comTroca
    ?.map(({ id, nome, ficha }) => ({ id, nome, vencidas: ficha?.trocasVencidas ?? [] }))
    .sort((a, b) => b.vencidas.length - a.vencidas.length)

  return (
    <div className="grid items-start gap-4 md:grid-cols-2 xl:grid-cols-3">
      {chegaram.length > 0 && (
        <CartaoDeFila
          titulo="Chegaram depois"
          explicacao="Feitos sem sinal, entraram no estoque, e há o que conferir."
          quantos={chegaram.length}
          tom="atencao"
          vazio=""
        >
          {chegaram.map(documento => (
            <LinhaDaFila
              key={documento.id}
              imagem={<Avatar nome={contraparteDoDocumento(documento).nome} />}
              titulo={`${documento.numero} · ${contraparteDoDocumento(documento).nome}`}
              detalhe={documento.paraConferir?.join(' ')}
              porInteiro
              direita={diaEMes(diaDoDocumento(documento))}
              aoClicar={() => irPara('saidas', { documento: documento.id })}
            />
          ))}
        </CartaoDeFila>
      )}
      <CartaoDeFila
        titulo="Requisições abertas"
        explicacao="Material pedido que ainda não foi todo entregue."
        quantos={erro ? null : requisicoes.length}
        tom="atencao"
        carregando={carregando}
        vazio={erro ? `Não consegui ler as requisições: ${motivoDoErro(erro)}.` : 'Nada pedido à espera.'}
        aoVerTodos={() => irPara('requisicoes')}
      >
        {requisicoes.slice(0, A_VISTA).map(({ id, numero, destino, linhas, quando }) => (
          <LinhaDaFila
            key={id}
            imagem={<Avatar nome={destino.nome} />}
            titulo={destino.nome || numero}
            detalhe={`${numero} · ${pluralizar(linhas.length, 'item', 'itens')}`}
            direita={`há ${tempoDesde(quando, agoraMs)}`}
            aoClicar={() => irPara('requisicoes', { req: id })}
          />
        ))}
      </CartaoDeFila>
      <CartaoDeFila
        titulo="O que comprar"
        explicacao="Itens abaixo do mínimo, ou que acabam antes de chegar outra compra."
        quantos={aComprar.length}
        tom={aComprar.some(({ disponivel }) => disponivel <= 0) ? 'grave' : 'atencao'}
        carregando={lendoDocumentos}
        vazio="Nada a comprar agora."
        aoVerTodos={() => irPara('relatorios', { relatorio: 'reposicao', local: localId })}
      >
        {aComprar.slice(0, A_VISTA).map(({ item, disponivel, sugestao }) => (
          <LinhaDaFila
            key={item.id}
            imagem={<MiniaturaDoItem item={item} />}
            titulo={item.nome}
            detalhe={`${quantidadeComUnidade(disponivel, item.unidade || 'un')} em estoque`}
            direita={`comprar ${quantidadeComUnidade(sugestao.comprar, item.unidade || 'un')}`}
            aoClicar={() => irPara('itens', { item: item.id })}
          />
        ))}
      </CartaoDeFila>
      <CartaoDeFila
        titulo="Devoluções atrasadas"
        explicacao="Material emprestado cujo dia de voltar já passou."
        quantos={atrasados.length}
        tom="grave"
        carregando={lendoPosses}
        vazio="Nada atrasado."
        aoVerTodos={() => irPara('relatorios', { relatorio: 'na-rua', atrasados: '1' })}
      >
        {atrasados
          .slice(0, A_VISTA)
          .map(({ chave, itemId, itemNome, destinoNome, destinoTipo, destinoId, devolverAte }) => (
            <LinhaDaFila
              key={chave}
              imagem={<MiniaturaDoItem item={itensPorId.get(itemId)} />}
              titulo={itemNome}
              detalhe={destinoNome}
              direita={diaEMes(devolverAte)}
              aoClicar={destinoTipo === 'pessoa' ? () => irPara('epi', { pessoa: destinoId }) : undefined}
            />
          ))}
      </CartaoDeFila>
      <CartaoDeFila
        titulo="Trocas de EPI vencidas"
        explicacao="Pessoas com equipamento além da vida útil."
        quantos={trocas?.length ?? null}
        tom="atencao"
        carregando={lendoPosses}
        vazio={trocas ? 'Ninguém com troca vencida.' : 'Não consegui ler as pessoas.'}
        aoVerTodos={() => irPara('epi', { vista: 'trocas' })}
      >
        {trocas?.slice(0, A_VISTA).map(({ id, nome, vencidas }) => (
          <LinhaDaFila
            key={id}
            imagem={<Avatar nome={nome} />}
            titulo={nome}
            detalhe={vencidas.map(({ item }) => item).join(', ')}
            direita={pluralizar(vencidas.length, 'item', 'itens')}
            aoClicar={() => irPara('epi', { pessoa: id })}
          />
        ))}
      </CartaoDeFila>
      <CartaoDeFila
        titulo="CA a conferir"
        explicacao="EPI sem certificado no cadastro, ou com ele vencido ou perto de vencer."
        quantos={certificados.length}
        tom="atencao"
        vazio="Todos os EPI com CA em dia."
        // O EPI sem CA não tem dias que caibam noutra janela.
        aoVerTodos={() => irPara('relatorios', { relatorio: 'validades', janela: 'todos' })}
      >
        {certificados.slice(0, A_VISTA).map(({ item, situacao }) => (
          <LinhaDaFila
            key={item.id}
            imagem={<MiniaturaDoItem item={item} />}
            titulo={item.nome}
            detalhe={situacao === 'sem_ca' ? 'Sem CA no cadastro' : `CA ${item.epi?.ca}`}
            direita={situacao !== 'sem_ca' && dataDoAlmox(item.epi?.caValidade)}
            aoClicar={() => irPara('itens', { item: item.id })}
          />
        ))}
      </CartaoDeFila>
      <CartaoDeFila
        titulo="Itens parados"
        explicacao={`Na prateleira, sem sair há ${DIAS_PARADO} dias ou mais.`}
        quantos={parados.length}
        vazio="Nada parado."
        aoVerTodos={() => irPara('relatorios', { relatorio: 'parados', local: localId })}
      >
        {parados.slice(0, A_VISTA).map(({ item, saldo, dias }) => (
          <LinhaDaFila
            key={item.id}
            imagem={<MiniaturaDoItem item={item} />}
            titulo={item.nome}
            detalhe={quantidadeComUnidade(saldo, item.unidade || 'un')}
            direita={dias === null ? 'nunca saiu' : `${dias} dias`}
            aoClicar={() => irPara('itens', { item: item.id })}
          />
        ))}
      </CartaoDeFila>
    </div>
  )
}
