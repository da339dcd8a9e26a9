/*
 * Shows who is responsible for the connection, in two views that share the same list and the same
 * editor. One is the full section, with the names and who granted each; the other is the notice
 * for an administrator outside the list. Each view keeps its own editing flag, which swaps its
 * content for the editor until the editor calls aoFechar. The list itself always comes from the
 * props, so neither view holds a copy of it.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { ResponsaveisDaConexao } from '../tipos'
import { EditorDeResponsaveis } from './EditorDeResponsaveis'

interface Props {
  /**
   * Null means nobody was chosen, and QuemPodeMexer then explains that any administrator may act.
   */
  lista: ResponsaveisDaConexao | null
}

/**
 * The order and the membership come from `uids`; an entry in `pessoas` without a matching uid is
 * not shown. A uid without an entry spreads undefined, which adds nothing, so the row survives
 * with no name and the callers write "Pessoa sem nome".
 */
const pessoasDa = ({ uids, pessoas }: ResponsaveisDaConexao) => uids.map(uid => ({ uid, ...pessoas[uid] }))

export function QuemPodeMexer({ lista }: Props) {
  // While true, the header button is withheld too, so the editor cannot be opened a second time
  // from there.
  const [editando, setEditando] = useState(false)
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        acoes={
          !editando && (
            <Botao variante="secundario" onClick={() => setEditando(true)}>
              {lista ? 'Alterar a lista' : 'Escolher as pessoas'}
            </Botao>
          )
        }
      >
        Quem pode mexer nesta conexão
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        {editando ? (
          <EditorDeResponsaveis lista={lista} aoFechar={() => setEditando(false)} />
        ) : lista ? (
          <ul className="flex flex-col gap-1">
            {pessoasDa(lista).map(({ uid, nome, concedidoPorNome, concedidoEm }) => (
              <li key={uid}>
                <span className="font-medium text-slate-900">{nome || 'Pessoa sem nome'}</span>
                {concedidoPorNome && (
                  <span className="text-slate-600">
                    {' '}
                    por {concedidoPorNome}, em {dataHoraBr(concedidoEm)}
                  </span>
                )}
              </li>
            ))}
          </ul>
        ) : (
          <p>
            Hoje <strong>qualquer administrador</strong> deste ambiente pode desparear o computador, desconectar o
            número e ver o QR. Escolha as pessoas: só elas passam a ver e a mexer nesta aba, e o sistema recusa os
            demais.
          </p>
        )}
        <p className="text-xs text-slate-600">
          Quem atende as conversas continua atendendo: esta lista vale só para a aba Conexão. Só pode entrar quem é
          administrador ou atende o WhatsApp.
        </p>
      </div>
    </SecaoDaPagina>
  )
}

/** Para o administrador que não está na lista. */
export function AvisoDeResponsaveis({ lista }: Props) {
  const [editando, setEditando] = useState(false)
  // Keeps one item per uid, named or not, so the sentence never hides that someone unnamed is on
  // the list. A null list gives no names.
  const nomes = lista ? pessoasDa(lista).map(({ nome }) => nome || 'Pessoa sem nome') : []
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao>A conexão tem responsáveis</CabecalhoDoCartao>
      <div className="flex flex-col items-start gap-3 text-sm text-slate-700">
        <p>
          Parear computador, desparear, mostrar o QR, mudar o ritmo e mexer na fila são de: {nomes.join(', ')}. Peça a
          uma dessas pessoas para incluir você, se precisar.
        </p>
        {editando ? (
          <EditorDeResponsaveis lista={lista} aoFechar={() => setEditando(false)} />
        ) : (
          <button
            type="button"
            className="alvo font-medium text-marca-700 hover:underline"
            onClick={() => setEditando(true)}
          >
            Todos os responsáveis saíram da empresa? Escolher de novo
          </button>
        )}
      </div>
    </SecaoDaPagina>
  )
}
