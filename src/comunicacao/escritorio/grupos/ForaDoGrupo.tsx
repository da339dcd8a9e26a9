/*
 * Lists the people who match a group but are not in it, and invites the ones that are marked.
 * Marks live in useMarcados and are narrowed to those who may be invited before they are counted
 * or sent. After a successful call the marks are cleared and the server's answer, with whoever was
 * skipped and why, stays above the list.
 */
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AcoesDoConector } from '../../contratos'
import type { GrupoDoWhatsAppQr, RitmoDosConvites } from '../tipos'
import type { LinhaDoPublico } from '../waQrMotor/publico'
import { convidarEscolhidos } from './acoesDoGrupo'

type Convidados = AcoesDoConector['convidar']['responde']

/**
 * The defaults cover answers that omit these fields. With nothing queued the notice changes from
 * success to attention, and the skipped people below give the reasons.
 */
function Resultado({ feito: { enfileirados = 0, pulados = [], estimativa } }: { feito: Convidados }) {
  return (
    <Aviso gravidade={enfileirados ? 'certo' : 'atencao'}>
      <p>{[`${pluralizar(enfileirados, 'convite', 'convites')} na fila.`, estimativa].filter(Boolean).join(' ')}</p>
      {pulados.map(({ chave, nome, motivo }) => (
        <p key={chave}>
          {nome}: {motivo}
        </p>
      ))}
    </Aviso>
  )
}

/**
 * An empty text makes the row fall back to its own detalhe. The reason is then added only if it
 * differs from detalhe, so the same words are not shown twice.
 */
const SITUACAO: Record<LinhaDoPublico['situacao'], string> = {
  sem_celular: '',
  saiu: 'entrou e saiu',
  nunca: 'nunca convidada',
  convidado: '',
}

interface Props {
  grupo: GrupoDoWhatsAppQr
  faltam: readonly LinhaDoPublico[]
  ritmo?: Partial<RitmoDosConvites>
}

/** Quem combina com o grupo e não está nele: escolhe-se a quem mandar o convite. */
export function ForaDoGrupo({ grupo, faltam, ritmo }: Props) {
  const { ids, marca, definir } = useMarcados()
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDeErro(erro, 'convidar') })
  const [feito, setFeito] = useState<Convidados | null>(null)
  const convidaveis = faltam.filter(({ podeConvidar }) => podeConvidar).map(({ chave }) => chave)
  // Marks are checked against the current list instead of being sent as they are: someone marked
  // who has since joined, or can no longer be invited, is left out of the count and the request.
  const escolhidos = convidaveis.filter(chave => ids.has(chave))
  const convidar = () =>
    gravar(async () => {
      const resposta = await convidarEscolhidos(grupo, escolhidos, ritmo)
      // With no answer there is nothing to report, so the marks and any earlier result stay as
      // they were and the user can go on from there.
      if (!resposta) return null
      setFeito(resposta)
      // Cleared only after success; a failed call throws before this line and keeps the selection
      // for another try.
      definir([])
      // Empty because Resultado already tells the outcome on the page.
      return ''
    }, 'convidar')
  // Comparing lengths is enough to know that everyone is marked, because escolhidos is filtered
  // from convidaveis. With 3 of 5 marked the second button marks all 5; with 5 of 5 it clears
  // them.
  return (
    <div className="flex flex-col gap-2">
      {feito && <Resultado feito={feito} />}
      {convidaveis.length > 0 && (
        <div className="flex flex-wrap gap-2">
          <Botao disabled={gravando || !escolhidos.length} onClick={convidar}>
            {escolhidos.length ? `Convidar ${pluralizar(escolhidos.length, 'pessoa', 'pessoas')}` : 'Convidar'}
          </Botao>
          <Botao
            variante="fantasma"
            onClick={() => definir(escolhidos.length === convidaveis.length ? [] : convidaveis)}
          >
            {escolhidos.length === convidaveis.length ? 'Desmarcar todas' : 'Marcar todas'}
          </Botao>
        </div>
      )}
      <ul className="max-h-96 divide-y divide-slate-100 overflow-y-auto">
        {faltam.map(({ chave, pessoa, situacao, detalhe, podeConvidar, motivo }) => (
          <li key={chave}>
            <LinhaDeMarcar
              {...marca(chave)}
              disabled={!podeConvidar}
              detalhe={[pessoa.funcoes.join(', '), SITUACAO[situacao] || detalhe, motivo !== detalhe && motivo]
                .filter(Boolean)
                .join(' · ')}
            >
              {pessoa.nome}
            </LinhaDeMarcar>
          </li>
        ))}
      </ul>
    </div>
  )
}
