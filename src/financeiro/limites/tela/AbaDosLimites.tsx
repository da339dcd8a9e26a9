/*
 * Shows the limits of a month next to the targets that spend without one, with summary figures
 * above. The limits are evaluated from the data received plus the fixed accounts read here, and
 * each result is paired with its limit for the list. Both columns and the new-limit button feed
 * one state, editado, which opens the window for creating or editing. Nothing is saved in this
 * component.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia, Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { chaveDoAlvo } from '../alvos'
import { avaliarLimites } from '../avaliarLimites'
import { type AlvoSemLimite, gastoSemLimite } from '../gastoSemLimite'
import { podeGravarLimite } from '../registroDoLimite'
import { type DadosDosLimites, ESCOPOS, type LimiteDeGasto, limiteAtivo, passouDoTeto } from '../tipos'
import { ItemDoLimite } from './ItemDoLimite'
import { JanelaDoLimite } from './JanelaDoLimite'

/**
 * The visible count doubles at each click. With 25 targets, the list shows 10 and says 15 are
 * left, then shows 20 with 5 left, then shows them all and the button goes away.
 */
const ALVOS_POR_VEZ = 10

/**
 * Without criar the list is read-only: the button that starts a limit from a target is not drawn.
 */
function SemLimite({ alvos, criar }: { alvos: AlvoSemLimite[]; criar?: (limite: Partial<LimiteDeGasto>) => void }) {
  const [aVista, setAVista] = useState(ALVOS_POR_VEZ)
  return (
    <Cartao>
      <CartaoTitulo>Gastam sem limite</CartaoTitulo>
      {!alvos.length && <MensagemVazia message="Ninguém gastou sem limite neste mês." />}
      <ul className="divide-y divide-slate-100">
        {alvos.slice(0, aVista).map(({ escopo, alvoId, alvoNome, gastoCentavos, lancamentos }) => (
          <li key={chaveDoAlvo({ escopo, alvoId })} className="flex items-center gap-2 py-2 text-sm">
            <div className="min-w-0 flex-1">
              <p className="truncate font-medium">{alvoNome}</p>
              <p className="text-xs text-slate-600">
                {ESCOPOS[escopo]} · {lancamentos} lançamento(s)
              </p>
            </div>
            <span className="tabular-nums">{formatarCentavos(gastoCentavos)}</span>
            {criar && (
              <BotaoIcone
                title={`Criar um limite para ${alvoNome}`}
                onClick={() => criar({ escopo, alvoId, alvoNome })}
              >
                <Plus aria-hidden size={16} />
              </BotaoIcone>
            )}
          </li>
        ))}
      </ul>
      {alvos.length > aVista && (
        <Botao variante="secundario" className="mt-2" onClick={() => setAVista(aVista * 2)}>
          Mostrar mais (faltam {alvos.length - aVista})
        </Botao>
      )}
    </Cartao>
  )
}

export function AbaDosLimites({ dados, mes }: { dados: DadosDosLimites; mes: Mes }) {
  const { ator } = useAuth()
  // The fixed accounts do not come in dados, so they are read here, and the content waits for that
  // reading.
  const fixas = useCollection('contas_fixas')
  // Null keeps the window closed. An empty object opens a blank limit, one with only a target
  // opens a new limit already aimed at it, and one with an id opens an edit.
  const [editado, setEditado] = useState<Partial<LimiteDeGasto> | null>(null)
  // The evaluation runs again only when one of these references changes, so dados must be a new
  // object whenever its content changes; altering it in place would leave old figures on screen.
  const { linhas, cobertura } = useMemo(
    () => avaliarLimites({ ...dados, mes, contasFixas: fixas.data }),
    [dados, mes, fixas.data],
  )
  const semLimite = useMemo(() => gastoSemLimite({ ...dados, mes }), [dados, mes])
  const porId = mapaPorId(dados.limites)
  // Evaluated limits come first, then the ones turned off, which carry no linha; the item takes
  // that absence to mean off. The assertion relies on each linha coming from a limit in this same
  // dados.limites, so both must use the same list.
  const itens = [
    ...linhas.map(linha => ({ linha, limite: porId.get(linha.limiteId)! })),
    ...dados.limites.flatMap(limite => (limiteAtivo(limite) ? [] : { limite })),
  ]
  // Only ceilings already passed are counted; a limit merely heading there does not turn the
  // indicator grave.
  const passaram = linhas.filter(({ situacao }) => passouDoTeto(situacao)).length
  // Asked without a limit, this is the right to create one. When it is missing, both the header
  // button and the ones beside each target disappear. The right to edit depends on the limit and
  // is checked in each item.
  const criar = ator && podeGravarLimite(ator) ? setEditado : undefined
  const novo = criar && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => criar({})}>
      Novo limite
    </Botao>
  )
  // The window is mounted only while editado is set, so closing it discards the draft and the next
  // opening starts from the limit it receives.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(fixas)} oQue="os lançamentos">
      <Indicadores
        itens={[
          { rotulo: 'Limites ligados', valor: linhas.length },
          { rotulo: 'Passaram do teto', valor: passaram, tom: passaram ? 'grave' : 'neutro' },
          { rotulo: 'Com posto ou setor', valor: percentualEmTexto(cobertura.pct), apoio: 'do gasto do mês' },
          {
            rotulo: 'Sem posto nem setor',
            valor: formatarCentavos(cobertura.semCentroDeCustoCentavos),
            apoio: `${cobertura.lancamentosSemCentroDeCusto} lançamento(s)`,
          },
        ]}
      />
      <div className="grid grid-cols-1 items-start gap-4 xl:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <Cartao>
          <CartaoTitulo acoes={novo}>Limites por cliente, posto e setor</CartaoTitulo>
          {!itens.length && <Vazio titulo="Nenhum limite ainda." dica="Comece por quem mais gasta sem limite." />}
          <ul className="divide-y divide-slate-100">
            {itens.map(item => (
              <ItemDoLimite key={item.limite.id} {...item} dados={dados} editar={setEditado} />
            ))}
          </ul>
        </Cartao>
        <SemLimite alvos={semLimite} criar={criar} />
      </div>
      {editado && <JanelaDoLimite limite={editado} dados={dados} aoFechar={() => setEditado(null)} />}
    </AguardarLeitura>
  )
}
