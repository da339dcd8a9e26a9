/*
 * Shows what the checked answers did in the client's system and collects the decisions still
 * pending. The same applications feed three views: items awaiting a decision, applications waiting
 * for another record, and everything. Decisions and the new comparison go to the server through
 * one shared gravar, so while either runs the compare button and every decision are held. This
 * component does not alter the list itself, which comes from the parent.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { AplicacaoDaImplantacao, DecisaoDoItem, ItemAplicado } from '../../colecoes'
import { implantacaoAcao } from '../chamadas'
import { LinhaDoItemAplicado } from './LinhaDoItemAplicado'

/**
 * Exported so the page can bring this section into view from its step list.
 */
export const ID_DO_QUE_ENTROU = 'implantacao-entrou'

/**
 * Situations that ask for someone's decision. They feed the first view and its count, while the
 * buttons on each item come from decisoesDoItem.
 */
const ESPERAM: ReadonlySet<ItemAplicado['situacao']> = new Set(['aguardando', 'documento-repetido', 'apagado'])
const esperaDecisao = ({ situacao }: ItemAplicado) => ESPERAM.has(situacao)

/**
 * Sentence returned after each decision, once the server has accepted it.
 */
const FEITO: Readonly<Record<DecisaoDoItem, string>> = {
  usar: 'A resposta entrou no sistema.',
  manter: 'Ficou como está no sistema.',
  desfazer: 'Voltou ao que era antes.',
}

interface Props {
  orgId: string
  aplicacoes: readonly AplicacaoDaImplantacao[]
  encerrada: boolean
}

export function OQueEntrou({ orgId, aplicacoes, encerrada }: Props) {
  const { gravar, gravando } = useGravacao()
  const [vista, setVista] = useState<'decidir' | 'esperam' | 'tudo'>('decidir')
  // toSorted returns a new array, so the list received as a prop keeps its order.
  const emOrdem = aplicacoes.toSorted((a, b) => compararTexto(a.rotulo, b.rotulo))
  // Each application is copied with only its pending items, and those with none vanish, because
  // flatMap drops an empty array. One with four items, one of them 'aguardando', appears here with
  // that single item and adds 1 to the count, while 'tudo' still shows all four.
  const porDecidir = emOrdem.flatMap(aplicacao => {
    const itens = aplicacao.itens.filter(esperaDecisao)
    return itens.length ? { ...aplicacao, itens } : []
  })
  // This looks at the situation of the application as a whole, not of its items, so an application
  // can be in this view and in the previous one.
  const esperam = emOrdem.filter(({ situacao }) => situacao === 'espera')
  // The keys match the values of vista, so a new view needs an entry here and another in the
  // Segmentos options.
  const mostradas = { decidir: porDecidir, esperam, tudo: emOrdem }[vista]

  // An item is identified by the application id plus its campo, which is also the React key of its
  // row, so campo must not repeat within one application.
  const decidir = (aplicacaoId: string, campo: string, decisao: DecisaoDoItem) =>
    gravar(async () => {
      await implantacaoAcao({ acao: 'decidir', orgId, aplicacaoId, campo, decisao })
      return FEITO[decisao]
    }, 'guardar a decisão')
  // Sends only the orgId, so the comparison is asked for the client as a whole and not for one
  // area. The button exists only when there is already an application and the rollout is open.
  const comparar = () =>
    gravar(async () => {
      await implantacaoAcao({ acao: 'aplicar', orgId })
      return 'As respostas foram comparadas de novo com o sistema.'
    }, 'comparar com o sistema')

  // The first count adds up items and the other two count applications, so the numbers are not
  // meant to match. A closed rollout keeps every row readable, with its decisions disabled.
  return (
    <Cartao>
      <div id={ID_DO_QUE_ENTROU}>
        <CabecalhoDoCartao
          apoio="O que as respostas conferidas puseram no sistema do cliente, e o que lá era diferente."
          acoes={
            aplicacoes.length > 0 &&
            !encerrada && (
              <Botao variante="secundario" disabled={gravando} onClick={() => void comparar()}>
                Comparar de novo
              </Botao>
            )
          }
        >
          O que entrou no sistema
        </CabecalhoDoCartao>
        <Segmentos
          rotulo="O que mostrar"
          valor={vista}
          aoMudar={setVista}
          opcoes={{
            decidir: `Esperam decisão (${somaDe(porDecidir, ({ itens }) => itens.length)})`,
            esperam: `Esperam outro cadastro (${esperam.length})`,
            tudo: `Tudo (${aplicacoes.length})`,
          }}
        />
        {!mostradas.length && (
          <MensagemVazia
            message={aplicacoes.length ? 'Nada aqui.' : 'As respostas de uma área entram quando você a confere.'}
          />
        )}
        <ListaLonga itens={mostradas} idDe={({ id }) => id} className="divide-y divide-slate-200" alturaDoItem={90}>
          {({ id, rotulo, motivo, itens }) => (
            <div className="py-3">
              <p className="text-sm font-semibold text-slate-900">
                {rotulo}
                {vista === 'tudo' && itens.length > 1 && (
                  <span className="font-normal text-slate-600">
                    {' '}
                    · {quantidadeComNome(itens.length, 'campo', 'campos')}
                  </span>
                )}
              </p>
              {motivo && <p className="text-sm text-slate-600">{motivo}</p>}
              {itens.map(item => (
                <LinhaDoItemAplicado
                  key={item.campo}
                  item={item}
                  parado={gravando || encerrada}
                  aoDecidir={decisao => void decidir(id, item.campo, decisao)}
                />
              ))}
            </div>
          )}
        </ListaLonga>
      </div>
    </Cartao>
  )
}
