/*
 * Builds the columns of the list of extras, with small pieces that draw the day, the value, the
 * situation and the bond. The rules about status, selection and origin of the value come from the
 * extra and valorDoExtra modules, and here they become text and badges. The marks belong to the
 * caller: the day column reads them and reports a toggle by id, keeping no state of its own.
 */
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { Extra } from '../tipos'
import { AVISO_CLT_COMO_DIARIA, detalheDaSituacao, extraSelecionavel, porConferir, situacaoDoExtra } from './extra'
import { rotuloDaOrigemDoValorDoExtra } from './valorDoExtra'

/**
 * The set is read-only here; a change goes through alternar, and the owner answers with a new set.
 */
export interface Selecao {
  marcados: ReadonlySet<string>
  alternar: (id: string) => void
}

/**
 * Without selecao there is no space for the box at all. With it, a row that cannot be selected
 * keeps the empty space, so the dates stay aligned.
 */
function Dia({ extra, selecao }: { extra: Extra; selecao: Selecao | null }) {
  const dia = diaBr(extra.data) || '—'
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: só os que se pode enviar têm a caixa.
    <label className="flex items-center gap-3">
      {selecao && (
        <span className="flex w-4 shrink-0">
          {extraSelecionavel(extra) && (
            <input
              type="checkbox"
              className="size-4"
              aria-label={`Marcar o extra de ${extra.funcionarioNome || 'sem nome'} em ${dia}`}
              checked={selecao.marcados.has(extra.id)}
              onChange={() => selecao.alternar(extra.id)}
            />
          )}
        </span>
      )}
      <div>
        <ComApoio apoio={[extra.horario]}>{dia}</ComApoio>
      </div>
    </label>
  )
}

function Valor({ valorCentavos, origemDoValor, valorAnterior }: Extra) {
  // The earlier value may exist without an amount, and then it reads "sem valor"; the reason
  // appears on hovering.
  const antes = valorAnterior && (
    <span title={valorAnterior.motivo}>
      antes{' '}
      {typeof valorAnterior.valorCentavos === 'number' ? formatarCentavos(valorAnterior.valorCentavos) : 'sem valor'}
    </span>
  )
  // Tests for a number and not for truthiness, so 0 cents is shown as money and only a missing
  // value gets the warning.
  return typeof valorCentavos === 'number' ? (
    <ComApoio apoio={[rotuloDaOrigemDoValorDoExtra(origemDoValor), antes]}>{formatarCentavos(valorCentavos)}</ComApoio>
  ) : (
    <ComApoio apoio={[antes]}>
      <span className="whitespace-normal text-amber-800">sem valor na tabela</span>
    </ComApoio>
  )
}

function Situacao(extra: Extra) {
  const { rotulo, tom } = situacaoDoExtra(extra)
  const alerta = extra.alertaDepoisDoEnvio && <span className="text-red-700">{extra.alertaDepoisDoEnvio.texto}</span>
  // What is left to check appears under the badge beside the detail and the alert raised after
  // sending; the three are independent and can appear together.
  const aConferir = porConferir(extra)
  return (
    <div className="sm:max-w-56">
      <ComApoio
        apoio={[detalheDaSituacao(extra), aConferir && <span className="text-amber-800">{aConferir}</span>, alerta]}
      >
        <Selo tom={tom}>{rotulo}</Selo>
      </ComApoio>
    </div>
  )
}

const Vinculo = ({ avisoClt }: Pick<Extra, 'avisoClt'>) =>
  avisoClt ? (
    <Selo tom="atencao" title={AVISO_CLT_COMO_DIARIA}>
      CLT pago como diária
    </Selo>
  ) : (
    <Selo>Freelancer</Selo>
  )

/**
 * A null selecao gives the same columns without check boxes. Valor and Situacao are passed
 * directly as render because the extra is all they need, while Dia is wrapped to receive selecao
 * as well.
 */
export const colunasDosExtras = (
  selecao: Selecao | null,
  nomeDoCliente: (id: string) => string | undefined,
): Coluna<Extra>[] => [
  { key: 'dia', header: 'Dia', render: extra => <Dia extra={extra} selecao={selecao} /> },
  {
    key: 'pessoa',
    header: 'Pessoa',
    temApoio: true,
    render: ({ funcionarioNome, cobre, lancadoPor, avisoClt }) => (
      <ComApoio apoio={[cobre?.nome && `no lugar de ${cobre.nome}`, lancadoPor && `lançado por ${lancadoPor}`]}>
        {funcionarioNome || '—'} <Vinculo avisoClt={avisoClt} />
      </ComApoio>
    ),
  },
  {
    key: 'posto',
    header: 'Posto',
    cede: { peso: 1, minimoPx: 130 },
    // An extra without clienteId looks up an empty id, and the client line depends on what
    // nomeDoCliente answers.
    render: ({ postoNome, clienteId }) => (
      <ComApoio apoio={[nomeDoCliente(clienteId ?? '')]}>{postoNome || '—'}</ComApoio>
    ),
  },
  {
    key: 'funcao',
    header: 'Função',
    render: ({ funcao }) => funcao || '—',
  },
  { key: 'valor', header: 'Valor', align: 'right', render: Valor },
  { key: 'situacao', header: 'Situação', render: Situacao },
]
