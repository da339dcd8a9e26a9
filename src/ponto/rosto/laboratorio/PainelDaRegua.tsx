/*
 * Measures how today's face thresholds treat the stored bases, and shows the result per base in
 * three cards: legitimate, retired references and impostor. medir runs medirAsBases through
 * useTrabalhoLongo, which supplies the progress and the stop button, and the finished measurements
 * stay in medidas. From there they feed both the cards and the text that copiar puts on the
 * clipboard.
 */
import { ClipboardCopy, LoaderCircle, Ruler } from 'lucide-react'
import { useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { dataHoraBr } from '@/data/calendario/textos'
import { MARGEM_AMBIGUIDADE, MARGEM_COM_CPF } from '@/data/rosto/faceLimiar'
import { formatarPercentual } from '@/data/texto/numeros'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { fraseDaFalha } from './bancada'
import { medirAsBases } from './medirAsBases'
import type { MedidaDaBase, MedidaDoLado, Quantis } from './regua'
import { BASES, comVirgula, type MedidasDasBases, REGUA_DE_HOJE, ROTULOS_DAS_BASES, textoDaRegua } from './relatorio'
import { TabelaDeNumeros } from './TabelaDeNumeros'

/**
 * Suffixes for the floors in use now. The lookup by number works because the floors in porPiso are
 * built from these same constants, not recalculated.
 */
const PISOS_DE_HOJE = new Map([
  [MARGEM_COM_CPF, ' (hoje, com CPF)'],
  [MARGEM_AMBIGUIDADE, ' (hoje, sozinho)'],
])

/**
 * With no finite value to summarise, quantis gives null; the text then takes the place of the
 * seven numbers and spans the row. The order must match the columns in CartaoDoLado, since cells
 * are matched by position.
 */
const linhaDosQuantis = (rotulo: string, q: Quantis | null) => ({
  rotulo,
  valores: q ? [q.min, q.p10, q.p25, q.p50, q.p75, q.p90, q.max].map(comVirgula) : 'sem leituras',
})

/**
 * Serves both sides with the same numbers. The impostor flag changes which count of a floor is
 * shown: for an impostor, being identified is the error, while for an honest person it is being
 * refused.
 */
function CartaoDoLado({ titulo, lado, impostor }: { titulo: string; lado: MedidaDoLado; impostor?: boolean }) {
  const { leituras, distancia, margem, convite, totemAceita, porPiso } = lado
  // The share is over all the side's readings, not just those within the distance limit: 3 out of
  // 40 shows as 7.5%. Readings beyond the limit are in neither count of porPiso, so a low
  // "recusados" doesn't mean the rest were accepted.
  const comParte = (n: number) => `${n} (${formatarPercentual((100 * n) / leituras, 1)})`
  return (
    <div className="flex min-w-0 flex-col gap-2 rounded-lg border border-slate-200 p-3">
      <h5 className="text-sm font-medium text-slate-900">
        {titulo} · {leituras} leituras
      </h5>
      <TabelaDeNumeros
        colunas={['', 'mín', 'p10', 'p25', 'p50', 'p75', 'p90', 'máx']}
        linhas={[linhaDosQuantis('distância', distancia), linhaDosQuantis('margem', margem)]}
      />
      <p className="grow text-xs text-slate-600">
        Convite hoje: forte {convite.forte} · fraca, com CPF {convite.fraca} · recusa {convite.recusa} — totem aceita{' '}
        {comParte(totemAceita)}
      </p>
      <TabelaDeNumeros
        colunas={['piso da margem', impostor ? 'impostores identificados' : 'honestos recusados']}
        linhas={porPiso.map(({ piso, legitimasRecusadas, impostoresIdentificados }) => ({
          rotulo: comVirgula(piso) + (PISOS_DE_HOJE.get(piso) ?? ''),
          valores: [comParte(impostor ? impostoresIdentificados : legitimasRecusadas)],
          forte: PISOS_DE_HOJE.has(piso),
        }))}
      />
    </div>
  )
}

/**
 * The grid goes to three columns by the width of this container, not of the window, because the
 * tables need the room.
 */
const BaseMedida = ({ rotulo, medida }: { rotulo: string; medida: MedidaDaBase }) => (
  <div className="@container mt-2">
    <h4 className="mb-2 text-sm font-semibold text-slate-900">
      {rotulo} · {medida.pessoas} pessoas, {medida.pessoasComDuasOuMais} com duas ou mais referências
    </h4>
    <div className="grid gap-3 @5xl:grid-cols-3">
      <CartaoDoLado titulo="Legítimo (todas)" lado={medida.legitimo} />
      <CartaoDoLado titulo="Legítimo (só aposentadas)" lado={medida.legitimoAposentadas} />
      <CartaoDoLado titulo="Impostor" lado={medida.impostor} impostor />
    </div>
  </div>
)

/**
 * The measurement starts by button, not on mount, since comparing a large base takes minutes.
 */
export function PainelDaRegua() {
  const notify = useToast()
  const [medidas, setMedidas] = useState<MedidasDasBases>()
  const [erro, setErro] = useState('')
  const { andamento, rodar, parar } = useTrabalhoLongo()

  function medir() {
    // Clears just the error; the previous measurements stay on screen until new ones replace them.
    setErro('')
    // An empty result leaves medidas as it was. The failure handler is the second argument of
    // then, so it covers the measurement itself and not the state update beside it.
    rodar(medirAsBases).then(
      novas => novas && setMedidas(novas),
      falha => setErro(fraseDaFalha(falha, 'Não consegui ler a base.')),
    )
  }

  // Receives the measurements as an argument, so the type guarantees they exist. The time written
  // in the text is that of the copy, not of the measurement.
  async function copiar(feitas: MedidasDasBases) {
    if (await copiarTexto(textoDaRegua(feitas, dataHoraBr(new Date()))))
      notify('Números copiados — é só colar na conversa.', 'success')
    else notify('Não consegui copiar (sem permissão). Tire um print desta área.', 'error')
  }

  // andamento is the single sign that work is under way: it swaps the icon here and disables the
  // measuring button below.
  const icone = andamento ? (
    <LoaderCircle aria-hidden size={16} className="animate-spin" />
  ) : (
    <Ruler aria-hidden size={16} />
  )
  // The copy button appears after a first measurement and remains usable during the next one, when
  // it copies the earlier numbers.
  const acoes = (
    <>
      {medidas && (
        <Botao variante="secundario" icone={<ClipboardCopy aria-hidden size={16} />} onClick={() => copiar(medidas)}>
          Copiar os números
        </Botao>
      )}
      <Botao disabled={!!andamento} icone={icone} onClick={medir}>
        {medidas ? 'Medir de novo' : 'Medir os dois lados'}
      </Botao>
    </>
  )
  // medidas holds both bases or nothing, so one check is enough before going through BASES, which
  // sets the order of the blocks.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio={REGUA_DE_HOJE} acoes={acoes}>
        A régua medida na base
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        <p className="max-w-4xl text-sm text-slate-600">
          Antes de mexer em qualquer régua do rosto, mede o que ela deixa passar e o que ela barra. <b>Legítimo</b>:
          cada referência gravada de uma pessoa, lida contra a base sem ela mesma. <b>Impostor</b>: a mesma leitura
          contra a base <i>sem a pessoa</i> — quem o sistema acharia se ela não tivesse cadastro. Só números: nenhum
          rosto sai deste aparelho e nenhum nome aparece.
        </p>
        <Aviso>
          O lado legítimo sai otimista: as amostras só são aprendidas com folga grande, e as duas leituras do cadastro
          são da mesma sessão. As referências <b>aposentadas</b> (rosto refeito, outra sessão) são as mais honestas —
          por isso aparecem à parte.
        </Aviso>
        <BarraDeAndamento rotulo="Comparando as pessoas" andamento={andamento} aoParar={parar} />
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        {medidas &&
          BASES.map(base => <BaseMedida key={base} rotulo={ROTULOS_DAS_BASES[base]} medida={medidas[base]} />)}
      </div>
    </SecaoDaPagina>
  )
}
