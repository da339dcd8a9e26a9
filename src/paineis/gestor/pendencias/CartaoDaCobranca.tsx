/*
 * Draws one charge as a list item: gravity, label, sector, age, phrase, amount and items, then the
 * buttons to answer it. The card keeps no copy of the charge; a click hands the write and its
 * success message to agir, and the pressed button follows the retorno that comes back in the
 * props. In read-only mode the buttons give way to the reason for closing.
 */
import { ArrowRight } from 'lucide-react'
import { useState } from 'react'
import { diaNoFuso } from '@/data/calendario/fuso'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import {
  dataCurta,
  descreverMotivo,
  estaViva,
  fraseSemRotulo,
  RETORNOS,
  type RetornoDaCobranca,
  rotuloDaSituacao,
} from '../cobranca'
import { dispensarCobranca, registrarRetorno } from '../gravarNaCobranca'
import { tituloDoSetor } from '../setores'
import type { CobrancaDoGestor } from '../tipos'
import { SeloDeGravidade } from './SeloDeGravidade'
import { useCaminhoDoDestino } from './useCaminhoDoDestino'

const OBRIGADO = 'Obrigado — o retorno foi guardado.'
/**
 * The Record type demands a message for each code, so a new answer in RetornoDaCobranca does not
 * compile until it has one here.
 */
const DEPOIS_DO_RETORNO: Readonly<Record<RetornoDaCobranca, string>> = {
  util: OBRIGADO,
  'nao-util': OBRIGADO,
  'ja-resolvi': 'Anotado. A cobrança fecha sozinha na próxima rodada, se o sistema não achar mais a pendência.',
  'nao-e-comigo': 'Anotado — o Admin vê este retorno e pode trocar a quem cobrar.',
}
/**
 * Object.keys gives plain strings, hence the cast. The buttons follow the order in which RETORNOS
 * is written.
 */
const CODIGOS_DOS_RETORNOS = Object.keys(RETORNOS) as RetornoDaCobranca[]

/**
 * Takes a function, not a promise already under way: the caller decides when the write starts and
 * what to do if it fails.
 */
export type Agir = (operacao: () => Promise<void>, mensagemDeSucesso: string) => void

interface Props {
  cobranca: CobrancaDoGestor
  agir: Agir
  /**
   * When true it removes the whole row of actions, the link to the destination included.
   */
  somenteLeitura?: boolean
}

/**
 * A charge no longer alive shows the day of its last update, or a dash when that date cannot be
 * shown. A live one counts days: 3 gives "em aberto há 3 dias", and 0 gives "de hoje".
 */
function idadeDa(cobranca: CobrancaDoGestor): string {
  const { diasEmAberto, atualizadaEm } = cobranca
  if (!estaViva(cobranca)) return `encerrada em ${dataCurta(diaNoFuso(atualizadaEm)) || '—'}`
  return diasEmAberto > 0 ? `em aberto há ${pluralizar(diasEmAberto, 'dia', 'dias')}` : 'de hoje'
}

/**
 * maisItens counts the items that did not come in the list: with 5 in hand and 3 more, the button
 * says 8, and the opened list ends with "e mais 3.".
 */
function ItensDaCobranca({ itens, maisItens }: Pick<CobrancaDoGestor, 'itens' | 'maisItens'>) {
  const [aberto, setAberto] = useState(false)
  // Must stay below useState: React needs the same hooks at each render, even if the list shrinks
  // to one item.
  if (itens.length < 2) return null
  return (
    <div>
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
        className="alvo inline-flex items-center text-sm font-medium text-marca-700 hover:underline"
      >
        {aberto ? 'Esconder os itens' : `Ver os ${itens.length + maisItens} itens`}
      </button>
      {aberto && (
        <ul className="mt-1 list-disc pl-5 text-sm text-slate-700">
          {itens.map(({ texto, chave }, lugar) => (
            <li key={chave ?? `${lugar}-${texto}`}>{texto}</li>
          ))}
          {maisItens > 0 && <li>e mais {maisItens}.</li>}
        </ul>
      )}
    </div>
  )
}

export function CartaoDaCobranca({ cobranca, agir, somenteLeitura = false }: Props) {
  // The defaults cover only undefined, letting the item list receive an array and a number even
  // when the charge has neither. An amount of 0 is still shown, since the test further down asks
  // for a number and not for a truthy value.
  const { id, gravidade, rotulo, setor, frase, situacao, retorno, valorCentavos, itens = [], maisItens = 0 } = cobranca
  // Without a path there is no "Resolver" link, and the note for "ja-resolvi" leaves out its
  // mention of it.
  const caminho = useCaminhoDoDestino()(cobranca.destino)
  const motivo = descreverMotivo(cobranca.motivoEncerramento)
  // Only an open charge offers "Dispensar"; any other situation gets a badge with its name. The
  // answer buttons do not depend on this, so a dismissed charge can still be answered outside
  // read-only mode.
  const aberta = situacao === 'aberta'
  return (
    <li
      data-cobranca={id}
      className={juntarClasses('cartao flex flex-col gap-2', situacao === 'dispensada' && 'apagado')}
    >
      <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
        <SeloDeGravidade gravidade={gravidade} />
        <h3 className="text-sm font-semibold text-slate-900">{rotulo}</h3>
        <span className="text-xs text-slate-600">{tituloDoSetor(setor)}</span>
        {!aberta && <Selo semPonto>{rotuloDaSituacao(situacao) ?? situacao}</Selo>}
        <span className="ml-auto text-xs text-slate-600 tabular-nums">{idadeDa(cobranca)}</span>
      </div>
      <p className="text-sm text-slate-800">{fraseSemRotulo(frase, rotulo)}</p>
      {somenteLeitura && motivo && (
        <p className="text-sm text-slate-600">
          {rotuloDaSituacao(situacao) ?? 'Fechada'}: {motivo}.
        </p>
      )}
      {!somenteLeitura && retorno === 'ja-resolvi' && (
        <p className="rounded-md bg-slate-100 px-3 py-2 text-sm text-slate-700">
          Você disse que já tinha resolvido. A cobrança fecha sozinha quando o sistema deixar de achar a pendência — na
          próxima rodada do setor. Se ela continuar aqui depois disso, o registro ainda está pendente na tela
          {caminho && ' (use "Resolver" para conferir)'}.
        </p>
      )}
      {typeof valorCentavos === 'number' && (
        <p className="text-sm text-slate-600 tabular-nums">Valor envolvido: {formatarCentavos(valorCentavos)}</p>
      )}
      <ItensDaCobranca itens={itens} maisItens={maisItens} />
      {!somenteLeitura && (
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1.5 border-t border-slate-100 pt-2.5">
          {caminho && (
            <LinkDeRota
              to={caminho}
              className="alvo mr-2 inline-flex items-center gap-1 text-sm font-medium text-marca-700 hover:underline"
            >
              Resolver <ArrowRight aria-hidden size={15} />
            </LinkDeRota>
          )}
          {CODIGOS_DOS_RETORNOS.map(codigo => (
            <button
              key={codigo}
              type="button"
              aria-pressed={retorno === codigo}
              onClick={() => agir(() => registrarRetorno(id, codigo), DEPOIS_DO_RETORNO[codigo])}
              className={juntarClasses(
                'alvo rounded-md border px-2.5 text-sm transition-colors',
                retorno === codigo
                  ? 'border-marca-500 bg-marca-50 font-medium text-marca-800'
                  : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
              )}
            >
              {RETORNOS[codigo]}
            </button>
          ))}
          {aberta && (
            <Botao
              variante="fantasma"
              className="ml-auto"
              onClick={() =>
                agir(() => dispensarCobranca(id), 'Dispensada. Ela some quando o sistema não achar mais a pendência.')
              }
            >
              Dispensar
            </Botao>
          )}
        </div>
      )}
    </li>
  )
}
