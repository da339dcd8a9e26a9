/*
 * Draws the proposals of one bank line as cards that say what confirming will do. The order is
 * fixed in PropostasDaLinha: the charge and the recados first, then the baixas, the candidates and
 * the payroll, with what belongs to other companies or other people towards the end. Cards that
 * can be confirmed share the frame of CartaoDaProposta, and their button calls an action of
 * bancada. Nothing is stored here: the row arrives ready, the owners come from bancada.dados, and
 * the reasons and highlights from razoes.
 */
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useEntreEmpresas } from '../../entreEmpresas/useEntreEmpresas'
import type { Candidato } from '../casar/agendaDeTitulos'
import type { BaixaAConfirmar } from '../casar/baixasDaLinha'
import type { Recado } from '../casar/jaNosLivros'
import { repartirLancamento } from '../casar/repartirLancamento'
import type { PropsDaLinha } from './bancada'
import { girando, Razoes } from './pecas'
import { ehABaixaCerta, razoesDaBaixa, razoesDoCandidato, textoAoConfirmar } from './razoes'
import type { ParteDaFolha } from './tipos'

interface PropsDoCartao extends PropsDaLinha {
  titulo: string
  valor: string
  /**
   * Marks the border and also turns the button into the primary one.
   */
  destaque?: boolean
  botao: string
  aoConciliar: () => void
  children: ReactNode
}

/**
 * trabalho.ocupado holds the fitid of the line being worked on. The spinner therefore appears only
 * on that line's cards, while the buttons of all lines are disabled, so two reconciliations cannot
 * be started at once from here.
 */
const CartaoDaProposta = ({ linha, bancada, titulo, valor, destaque, botao, aoConciliar, children }: PropsDoCartao) => (
  <section
    aria-label={titulo}
    className={juntarClasses(
      'flex flex-col gap-2 rounded-lg border p-3 text-sm text-slate-700',
      destaque ? 'border-marca-500 ring-1 ring-marca-500' : 'border-slate-200',
    )}
  >
    <div className="flex flex-wrap justify-between gap-x-3 font-semibold text-slate-900">
      <h4 className="min-w-0 break-words">{titulo}</h4>
      <span className="whitespace-nowrap tabular-nums">{valor}</span>
    </div>
    {children}
    <Botao
      variante={destaque ? 'primario' : 'secundario'}
      className="self-start"
      icone={bancada.trabalho.ocupado === linha.fitid && girando}
      disabled={!!bancada.trabalho.ocupado}
      onClick={aoConciliar}
    >
      {botao}
    </Botao>
  </section>
)

type PropsDoTitulo = PropsDaLinha & { candidato: Candidato }

/**
 * The value is the title's, not the bank's, so a difference between the two stays visible on the
 * card.
 */
const doTitulo = ({ descricao, valorCentavos }: Candidato) => ({
  titulo: descricao,
  valor: formatarCentavos(valorCentavos),
})
const ladoDe = ({ lado }: Candidato) => (lado === 'fatura' ? 'a receber' : 'a pagar')

/**
 * One card may stand for several baixas confirmed together; a second entry in baixa.baixas is
 * enough to switch the label to the plural, and the action receives the whole group.
 */
const CartaoDaBaixa = ({ baixa, linha, bancada }: PropsDaLinha & { baixa: BaixaAConfirmar }) => (
  <CartaoDaProposta
    linha={linha}
    bancada={bancada}
    {...doTitulo(baixa)}
    destaque={ehABaixaCerta(baixa, linha, bancada.dados)}
    botao={baixa.baixas[1] ? 'Confirmar estas baixas' : 'Confirmar esta baixa'}
    aoConciliar={() => bancada.acoes.confirmarBaixa(linha, baixa)}
  >
    <p>{baixa.texto}</p>
    <Razoes razoes={razoesDaBaixa(baixa, linha, bancada.dados.sobreOTitulo(baixa))} />
    <p>Ao confirmar: {baixa.aoConfirmar}</p>
  </CartaoDaProposta>
)

/**
 * A recado offers nothing to confirm. It only informs, with a link when it refers to an expense.
 */
const AvisoDoRecado = ({ texto, despesaId }: Recado) => (
  <Aviso>
    {texto} {despesaId && <LinkDeRota to={`/app/despesas?id=${despesaId}`}>Abrir a conta</LinkDeRota>}
  </Aviso>
)

/**
 * A value that differs does not block the button; textoAoConfirmar says beforehand whether the
 * difference becomes a discount or charges. Only the line's sugestaoUnica is highlighted, so when
 * that is null no candidate stands out.
 */
function CartaoDoCandidato({ candidato, linha, bancada }: PropsDoTitulo) {
  const sobre = bancada.dados.sobreOTitulo(candidato)
  return (
    <CartaoDaProposta
      linha={linha}
      bancada={bancada}
      {...doTitulo(candidato)}
      destaque={linha.sugestaoUnica?.id === candidato.id}
      botao="Conciliar com este lançamento"
      aoConciliar={() => bancada.acoes.conciliarComTitulo(linha, candidato)}
    >
      <p>
        {ladoDe(candidato)}
        {candidato.lado === 'fatura' && sobre.nome && ` de ${sobre.nome}`} · vence {diaBr(candidato.data)}
      </p>
      <Razoes razoes={razoesDoCandidato(candidato, linha, sobre)} />
      <p>Ao confirmar: {textoAoConfirmar(candidato, linha, sobre)}</p>
    </CartaoDaProposta>
  )
}

/**
 * The button calls the same conciliarComTitulo as an ordinary candidate; what changes here is the
 * warning and the label. Keep the card without highlight or reasons, so that it does not look like
 * a normal match.
 */
function CartaoDeOutraEmpresa({ candidato, linha, bancada }: PropsDoTitulo) {
  const { empresas } = useEntreEmpresas()
  // Only the id comes with the title; the name is looked up in the list of companies, with a
  // general wording if it is not there.
  const { empresaId } = bancada.dados.sobreOTitulo(candidato)
  return (
    <CartaoDaProposta
      linha={linha}
      bancada={bancada}
      {...doTitulo(candidato)}
      botao="Conciliar como empréstimo entre empresas"
      aoConciliar={() => bancada.acoes.conciliarComTitulo(linha, candidato)}
    >
      <AvisoEmLinha>
        {ladoDe(candidato)} de {empresas.find(({ id }) => id === empresaId)?.nome ?? 'outra empresa do grupo'} · vence{' '}
        {diaBr(candidato.data)}
      </AvisoEmLinha>
      <p>
        É de outra empresa do grupo: conciliar aqui registra um empréstimo entre as empresas (o sistema pede a
        confirmação).
      </p>
    </CartaoDaProposta>
  )
}

/**
 * Treats the line as one payment among several of the same payroll. If saldoDepoisCentavos is
 * 200000, the text announces a partial baixa and quotes how the money is split; if it is 0, this
 * PIX closes the payroll.
 */
function CartaoDaFolha({ parte, linha, bancada }: PropsDaLinha & { parte: ParteDaFolha }) {
  // A list of one, because both repartirLancamento and conciliarComVarios work on several titles.
  // Using the same list for both keeps the sentence in step with what is sent.
  const escolhidos = [parte.titulo]
  const dia = diaBr(linha.data)
  const { frase } = repartirLancamento({ lancamentoCentavos: linha.valorCentavos, escolhidos })
  return (
    <CartaoDaProposta
      linha={linha}
      bancada={bancada}
      titulo={parte.texto}
      valor={`em aberto ${formatarCentavos(parte.titulo.saldoCentavos)}`}
      botao="Conciliar como parte da folha"
      aoConciliar={() => bancada.acoes.conciliarComVarios(linha, escolhidos)}
    >
      <Razoes razoes={parte.razoes} />
      <p>
        {parte.saldoDepoisCentavos
          ? `Ao confirmar: baixa PARCIAL na folha com a data do banco (${dia}) — ${frase}. A folha continua no contas a pagar até o último PIX.`
          : `Ao confirmar: este PIX FECHA a folha (era o que faltava) — ela fica paga em ${dia}.`}
      </p>
    </CartaoDaProposta>
  )
}

/**
 * There are three outcomes: no charge draws nothing, a charge that cannot be matched shows only
 * its text, and one of type 'casar' gets a card with a button.
 */
function CartaoDaCobranca({ linha, bancada }: PropsDaLinha) {
  const cobranca = bancada.dados.cobrancaDaLinha(linha.transacao)
  // This exit also narrows the type: escolhidos, numero and saldoCentavos are read only after it.
  if (cobranca?.tipo !== 'casar') return cobranca && <Aviso>{cobranca.texto}</Aviso>
  const { escolhidos } = cobranca
  // Quem paga uma cobrança a mais é porque pagou atrasado.
  const { frase } = repartirLancamento({
    lancamentoCentavos: linha.valorCentavos,
    escolhidos,
    destinoDaSobra: 'encargos',
  })
  // 'encargos' has to go to the action as well as to repartirLancamento above. If only one of them
  // had it, the sentence would promise a different destination for the surplus than the one
  // requested.
  return (
    <CartaoDaProposta
      linha={linha}
      bancada={bancada}
      titulo={`Cobrança ${cobranca.numero}`}
      valor={formatarCentavos(cobranca.saldoCentavos)}
      destaque
      botao="Conciliar com a cobrança"
      aoConciliar={() => bancada.acoes.conciliarComVarios(linha, escolhidos, 'encargos')}
    >
      <p>{cobranca.texto}</p>
      <p>Ao confirmar: {frase}.</p>
    </CartaoDaProposta>
  )
}

/**
 * The key joins the ids of all baixas in the group, such as "a,b", so that two groups sharing one
 * baixa are still told apart.
 */
const CartoesDasBaixas = ({ baixas, ...props }: PropsDaLinha & { baixas: readonly BaixaAConfirmar[] }) =>
  baixas.map(baixa => <CartaoDaBaixa key={baixa.baixas.map(({ id }) => id).join()} baixa={baixa} {...props} />)

export function PropostasDaLinha(props: PropsDaLinha) {
  const { linha, bancada } = props
  const daConta = bancada.trabalho.conta?.empresaId
  // A title without a company counts as belonging to the account's own. With an account of company
  // "a", a title of "b" is from outside, while one with no company falls back to "a" and is not.
  // If the account's company is unknown, nothing is from outside.
  const deFora = (candidato: Candidato) =>
    !!daConta && (bancada.dados.sobreOTitulo(candidato).empresaId || daConta) !== daConta
  // The candidates are filtered twice by the same test, once negated, so each lands in exactly one
  // of the two groups. Changing only one of the filters would show a title twice or lose it.
  return (
    <>
      <CartaoDaCobranca {...props} />
      {linha.recados.map(recado => (
        <AvisoDoRecado key={recado.texto} {...recado} />
      ))}
      <CartoesDasBaixas baixas={linha.aConfirmar} {...props} />
      {linha.candidatos
        .filter(candidato => !deFora(candidato))
        .map(candidato => (
          <CartaoDoCandidato key={candidato.id} candidato={candidato} {...props} />
        ))}
      {linha.folha.map(parte => (
        <CartaoDaFolha key={parte.titulo.id} parte={parte} {...props} />
      ))}
      {linha.candidatos.filter(deFora).map(candidato => (
        <CartaoDeOutraEmpresa key={candidato.id} candidato={candidato} {...props} />
      ))}
      <CartoesDasBaixas baixas={linha.aConfirmarDeOutros} {...props} />
    </>
  )
}
