/*
 * Settles one bank line against several open titles, or against part of one. Candidate titles and
 * ready-made combinations are computed first; marks, whether ticked by hand or set by a
 * combination button, become escolhidos, and repartirLancamento splits the amount among them on
 * each render. Its refusal, sentence and situation drive the note, the question about the surplus
 * and the confirm button. Confirming sends the same escolhidos and destination that produced the
 * sentence on screen.
 */
import { useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { comoOClienteReteve, titulosParaCombinar } from '../casar/combinacoes'
import { combinacoesDaLinha } from '../casar/dividaDeQuemPagou'
import { type DestinoDaSobra, repartirLancamento } from '../casar/repartirLancamento'
import { distanciaEmDias } from '../casar/titulo'
import type { PropsDoFormulario } from './bancada'
import { BotoesDaOpcao } from './pecas'
import type { LinhaNaTela } from './tipos'

/**
 * The order matters: for a line that is not positive the form offers only slice(0, 1), so
 * 'encargos' has to stay first and 'credito' appears only for money received.
 */
const DESTINOS = [
  { valor: 'encargos', titulo: 'Juros/multa', ajuda: 'Entra como encargo no primeiro título.' },
  { valor: 'credito', titulo: 'Dinheiro a mais do cliente', ajuda: 'Vira um recebimento avulso, já baixado.' },
] as const

/** As que a linha paga juntas, ou a de que paga uma parte, quando se sabe. */
export const contasJuntas = ({ recados }: Pick<LinhaNaTela, 'recados'>): readonly string[] =>
  recados.flatMap(({ juntas = [] }) => juntas)

export function FormularioDeVarios({ linha, bancada, aoCancelar }: PropsDoFormulario) {
  const { trabalho, dados, acoes } = bancada
  const [{ transacao, valorCentavos }, { titulos: todos, nomesDeClientes, cadastrados }, contaId] = [
    linha,
    dados,
    trabalho.conta?.id,
  ]
  // contasJuntas builds a new array on each call. Without this memo, the heavier one below, which
  // depends on it, would run again on each render.
  const jaMarcadas = useMemo(() => contasJuntas(linha), [linha])
  const { titulos, combinacoes, avisos } = useMemo(() => {
    // As que já vêm marcadas ficam à vista.
    const distancia = ({ id, data }: { id: string; data: string }) =>
      jaMarcadas.includes(id) ? -1 : distanciaEmDias(data, transacao.data)
    const titulos = titulosParaCombinar({ ...todos, transacao, contaId, nomesDeClientes })
    // combinacoesDaLinha runs before the sort, which reorders the array in place, so it sees the
    // titles in their original order. The -1 puts pre-marked titles ahead of a same-day one:
    // distances 3, 0 and a pre-marked title 40 days away are listed as pre-marked, 0, 3.
    return {
      ...combinacoesDaLinha(transacao, titulos, { cadastrados }),
      titulos: titulos.sort((a, b) => distancia(a) - distancia(b)),
    }
  }, [todos, transacao, contaId, nomesDeClientes, cadastrados, jaMarcadas])
  const marcados = useMarcados(jaMarcadas)
  const [busca, setBusca] = useState('')
  const [destino, setDestino] = useState<DestinoDaSobra | ''>('')

  // Filtering the candidates by the marks drops a marked id whose title is no longer among them.
  // It reads titulos and not achados, so a title hidden by the search stays chosen.
  const marcadas = titulos.filter(({ id }) => marcados.ids.has(id))
  const escolhidos = comoOClienteReteve(marcadas, valorCentavos)
  // The cards use an empty string for "not chosen yet"; the split and the action receive undefined
  // instead.
  const destinoDaSobra = destino || undefined
  const { recusa, frase, situacao } = repartirLancamento({
    lancamentoCentavos: valorCentavos,
    escolhidos,
    destinoDaSobra,
  })
  // The balance is compared in its formatted form, so an amount can be searched as it appears on
  // screen.
  const achados = busca
    ? titulos.filter(um => textoCasa(busca, um.descricao, um.donoNome, formatarCentavos(um.saldoCentavos)))
    : titulos

  // A combination shows as pressed only when the choice is exactly its titles: with three chosen,
  // a two-title combination contained in them is not pressed. The refusal note takes the 'atencao'
  // tone only once something is chosen, so a form just opened with no marks stays neutral, though
  // its button is already disabled.
  return (
    <>
      {combinacoes.length > 0 && <p className="text-sm font-medium text-slate-700">Fecham o valor ao centavo</p>}
      {combinacoes.map(({ titulos: juntos, donoNome }) => (
        <button
          key={juntos.map(({ id }) => id).join()}
          type="button"
          aria-pressed={juntos.length === escolhidos.length && juntos.every(({ id }) => marcados.ids.has(id))}
          onClick={() => marcados.definir(juntos.map(({ id }) => id))}
          className="rounded-md border border-slate-300 px-3 py-2 text-left text-sm hover:bg-slate-50 aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
        >
          <span className="block font-medium text-slate-900">{donoNome}</span>
          {juntos.map(um => `${um.descricao} (${formatarCentavos(um.saldoCentavos)})`).join(' + ')}
        </button>
      ))}
      {avisos.map(aviso => (
        <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>
      ))}
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Título, nome ou valor" />
      <div className="max-h-64 overflow-y-auto rounded-md border border-slate-200 px-3">
        <ListaLonga itens={achados} idDe={({ id }) => id}>
          {({ id, descricao, donoNome, data, saldoCentavos }) => (
            <LinhaDeMarcar
              {...marcados.marca(id)}
              detalhe={`${formatarCentavos(saldoCentavos)} em aberto · vence ${diaBr(data)}${descricao.includes(donoNome) ? '' : ` · ${donoNome}`}`}
            >
              {descricao}
            </LinhaDeMarcar>
          )}
        </ListaLonga>
        {!achados.length && (
          <MensagemVazia message="Nenhum título em aberto." aoLimpar={busca ? () => setBusca('') : undefined} />
        )}
      </div>
      {situacao === 'sobra' && (
        <CartoesDeOpcao<typeof destino>
          rotulo="O que é a sobra?"
          valor={destino}
          opcoes={valorCentavos > 0 ? DESTINOS : DESTINOS.slice(0, 1)}
          aoMudar={setDestino}
        />
      )}
      <NotaDoFormulario tom={recusa && escolhidos.length ? 'atencao' : 'neutro'}>
        {recusa ?? `Ao confirmar: ${frase}.`}
      </NotaDoFormulario>
      <BotoesDaOpcao
        rotulo="Conciliar com os escolhidos"
        ocupado={!!trabalho.ocupado}
        desabilitado={!!recusa}
        aoConfirmar={() => acoes.conciliarComVarios(linha, escolhidos, destinoDaSobra)}
        aoCancelar={aoCancelar}
      />
    </>
  )
}
