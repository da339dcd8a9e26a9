/*
 * Shows one statement line in a drawer: its details on top and, below, either what was done with
 * it or the ways to settle it. The done state of the line picks the lower half, so undoing and
 * resolving are not offered together. The line and the shared bancada go down through props, and
 * undoing goes out through the actions carried there. Nothing here keeps state of its own, so what
 * shows follows the line the parent passes in.
 */
import { Undo2 } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { carimbosDaConta, titulosDaLinha } from '../casar/carimbos'
import type { PropsDaLinha } from './bancada'
import { OpcoesDaLinha } from './OpcoesDaLinha'
import { girando, SeloDaLinha } from './pecas'
import { PropostasDaLinha } from './propostas'
import { descricaoDaLinha, estaFeita, type LinhaNaTela } from './tipos'

function DetalheDaLinha({ linha }: { linha: LinhaNaTela }) {
  const { valorCentavos, documento, funcionario, transacao } = linha
  // Each key becomes a label on screen, in insertion order. The sign is turned into a word and the
  // amount is shown without it: -1500 reads as "Saiu" with the formatted 1500, and zero also reads
  // as "Saiu". Spreading a missing document adds no key, so its row disappears instead of showing
  // blank.
  const campos = {
    Data: diaBr(linha.data),
    Valor: `${valorCentavos > 0 ? 'Entrou' : 'Saiu'} ${formatarCentavos(Math.abs(valorCentavos))}`,
    Descrição: descricaoDaLinha(linha),
    Favorecido: linha.favorecido || 'não dá para saber pela descrição',
    ...(documento && {
      [documento.tipo]: `${documento.mascarado}${funcionario ? ` · funcionário: ${funcionario.nome}` : ''}`,
    }),
    ...(transacao.documento && { 'Nº no banco': transacao.documento }),
  }
  return (
    <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 rounded-lg bg-slate-50 p-3 text-sm">
      {Object.entries(campos).map(([rotulo, valor]) => (
        <div key={rotulo} className="contents">
          <dt className="text-slate-600">{rotulo}</dt>
          <dd className="min-w-0 break-words text-slate-900 tabular-nums">{valor}</dd>
        </div>
      ))}
    </dl>
  )
}

function OQueFoiFeito({ linha, bancada: { trabalho, dados, acoes } }: PropsDaLinha) {
  // The titles are found again from the stamps of this account, not kept on the line. A title
  // without a part of its own shows the whole amount of the line, without sign. With no title
  // found, the list renders empty and its CSS hides it.
  const titulos = titulosDaLinha(carimbosDaConta(dados.titulos, trabalho.conta?.id), linha)
  return (
    <>
      <Aviso gravidade="certo">{linha.feitoTexto}</Aviso>
      <ul className="divide-y divide-slate-200 text-sm text-slate-800 empty:hidden">
        {titulos.map(({ colecao, id, descricao, parteCentavos }) => (
          <li key={`${colecao}/${id}`} className="flex justify-between gap-3 py-1.5">
            {descricao}
            <span className="whitespace-nowrap tabular-nums">
              {formatarCentavos(parteCentavos ?? Math.abs(linha.valorCentavos))}
            </span>
          </li>
        ))}
      </ul>
      {!trabalho.somenteLeitura && (
        <Botao
          variante="secundario"
          className="self-start"
          icone={trabalho.ocupado === linha.fitid ? girando : <Undo2 aria-hidden size={16} />}
          disabled={!!trabalho.ocupado}
          onClick={() => acoes.desfazerLinha(linha)}
        >
          Desfazer
        </Botao>
      )}
    </>
  )
}

function ComoResolver(props: PropsDaLinha) {
  const { alerta } = props.linha
  // This early return keeps the proposals and option forms from mounting on a read-only statement.
  // OQueFoiFeito applies the same rule by hiding its undo button.
  if (props.bancada.trabalho.somenteLeitura)
    return <Aviso gravidade="info">Esta conciliação está só para consulta: a linha continua pendente.</Aviso>
  return (
    <>
      {alerta && (
        <Aviso>
          {alerta.titulos.length
            ? `Pode ser a mesma transação já baixada em ${diaBr(alerta.data)} (${alerta.titulos.map(({ descricao }) => descricao).join(', ')})`
            : `Pode ser a mesma transação de ${diaBr(alerta.data)} que outro extrato já trouxe`}
          : o banco repetiu o valor. Se for, ignore esta linha.
        </Aviso>
      )}
      <PropostasDaLinha {...props} />
      <OpcoesDaLinha {...props} />
    </>
  )
}

/**
 * The drawer is open for as long as it is mounted, so closing depends on the parent ceasing to
 * render it in aoFechar. That callback is taken out of the props here, and the rest goes whole to
 * the lower half.
 */
export const GavetaDaLinha = ({ aoFechar, ...props }: PropsDaLinha & { aoFechar: () => void }) => (
  <Gaveta
    aberto
    aoFechar={aoFechar}
    titulo="Linha do extrato"
    subtitulo={<SeloDaLinha situacao={props.linha.situacao} />}
    rodape={<BotaoCancelar>Fechar</BotaoCancelar>}
  >
    <div className="flex flex-col gap-3">
      <DetalheDaLinha linha={props.linha} />
      {estaFeita(props.linha) ? <OQueFoiFeito {...props} /> : <ComoResolver {...props} />}
    </div>
  </Gaveta>
)
