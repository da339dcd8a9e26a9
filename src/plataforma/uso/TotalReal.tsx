/*
 * Sets the server's own daily counts beside what the clients' devices measured, and shows the
 * difference as unattributed reads. Snapshots with a general error stay out of the comparison, and
 * the newest one decides whether the lower part shows the busiest functions or the setup steps.
 * Nothing is fetched here: the data arrives through props, and the test button only calls back to
 * the parent.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { AjustesDoUso } from './ajustesDoUso'
import { contaDoMes } from './custo'
import type { FluxoDoMes } from './lerFluxoDoMes'
import { centavosDeReais, compararLeituras, textosDoTotalReal } from './textosDoUso'
import { osMaiores } from './usoDoMes'
import { type UsoDoProjeto, usoPorTipo } from './usoDoServidor'

const MAIS_CHAMADAS = 8
const numero = (n: number) => n.toLocaleString('pt-BR')

function ComparacaoDasLeituras({ dados, config }: { dados: FluxoDoMes; config: AjustesDoUso }) {
  // Both sides of the comparison cover just the days in this list. If days 1 and 3 have a good
  // snapshot and day 2 failed, the clients' reads of day 2 are left out too; otherwise they would
  // shrink the unattributed part.
  const reais = dados.retratos.filter(({ erroGeral }) => !erroGeral)
  if (!reais.length) return null
  // For each of those days, adds the reads of every client; a client with no entry for the day
  // adds 0. Two clients with 100 and 50 reads on one day, and only the first with 30 on the next,
  // give 180.
  const medidas = somaDe(reais, ({ dia }) =>
    somaDe(Object.values(dados.porOrg), ({ dias }) => dias[dia]?.leituras ?? 0),
  )
  const contadas = somaDe(reais, ({ banco }) => banco.leituras)
  // The share can be null, and then the sentence is written without its percentage.
  const { naoAtribuidas, parte } = compararLeituras(contadas, medidas)
  // Usage goes in by day, not as one sum, because some free quotas are daily. With 50,000 free
  // reads a day, two days of 30,000 cost nothing, while a single entry of 60,000 would pay for
  // 10,000.
  const { liquidoNano } = contaDoMes(Object.fromEntries(reais.map(retrato => [retrato.dia, usoPorTipo(retrato)])))
  return (
    <p>
      {textosDoTotalReal.contou(contadas)}; os clientes somaram {numero(medidas)}
      {parte !== null && ` (${parte}%)`}. A diferença ({numero(naoAtribuidas)}) é o{' '}
      <b className="font-semibold">não atribuído</b>: o que as functions leem no servidor e o que nenhuma tela mediu.
      Conta real até ontem: {formatarCentavos(centavosDeReais(liquidoNano, config.cotacaoCentavos))}.
    </p>
  )
}

/**
 * Takes just the function list of one snapshot, so the figures are of a single day and not of the
 * month. Seconds are rounded for display: 12.4 appears as 12.
 */
const FuncoesDoDia = ({ funcoes }: Pick<UsoDoProjeto, 'funcoes'>) => (
  <div>
    <h4 className="font-medium text-slate-900">
      Functions mais chamadas no último dia (todas, inclusive rotinas e gatilhos)
    </h4>
    <ul className="mt-1 grid gap-x-6 sm:grid-cols-2">
      {osMaiores(funcoes, 'chamadas', MAIS_CHAMADAS).map(({ nome, chamadas, segundos }) => (
        <li key={nome} className="flex justify-between gap-3">
          <span className="min-w-0 truncate">{nome}</span>
          <span className="shrink-0 text-slate-600 tabular-nums">
            {numero(chamadas)} · {numero(Math.round(segundos))} s
          </span>
        </li>
      ))}
    </ul>
  </div>
)

/**
 * The text of each step is also its React key, so two steps can't have the same wording.
 */
function PassoAPasso() {
  const { titulo, lista, fecho } = textosDoTotalReal.passos
  return (
    <div>
      <p className="font-medium text-slate-900">{titulo}</p>
      <ol className="my-1 list-decimal pl-5">
        {lista.map(passo => (
          <li key={passo}>{passo}</li>
        ))}
      </ol>
      <p>{fecho}</p>
    </div>
  )
}

interface Props {
  dados: FluxoDoMes
  config: AjustesDoUso
  testando: boolean
  /**
   * This alone disables the button; testando only changes its label. A parent that wants no second
   * click during a test has to set both.
   */
  ocupado: boolean
  aoTestar: () => void
}

/** O que o próprio servidor contou, ao lado do que os aparelhos dos clientes mediram. */
export function TotalReal({ dados, config, testando, ocupado, aoTestar }: Props) {
  // Picks by position, not by date, so the list has to arrive with the newest day last. An empty
  // list gives undefined.
  const ultimo = dados.retratos.at(-1)
  // Falsy both when there is no snapshot and when the last one failed. The steps then appear,
  // though earlier good snapshots can still fill the comparison above them.
  const deuCerto = ultimo && !ultimo.erroGeral
  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          <Botao variante="escritorio" disabled={ocupado} onClick={aoTestar}>
            {testando ? 'Testando…' : textosDoTotalReal.testar}
          </Botao>
        }
      >
        {textosDoTotalReal.titulo}
      </CartaoTitulo>
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Interruptor: {config.monitoramentoLigado ? 'ligado' : 'desligado'}. {textosDoTotalReal.ultimoRetrato(ultimo)}
        </p>
        <ComparacaoDasLeituras dados={dados} config={config} />
        {deuCerto ? <FuncoesDoDia funcoes={ultimo.funcoes} /> : <PassoAPasso />}
      </div>
    </Cartao>
  )
}
