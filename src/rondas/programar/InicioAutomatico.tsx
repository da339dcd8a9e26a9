/*
 * Shows and changes whether a round starts by itself on the phone, and whose round it is. Unlike a
 * form draft, each click writes straight to the round. The candidates and the current choice come
 * from the round combined with its post's team, and they decide whether the user sees a fixed
 * name, a selector or a warning that the person has left.
 */
import { updateItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import type { RondaSemTrilha } from '../acompanhar/rondaSemTrilha'
import { saiuQuemAFazia } from '../fazer/quemAindaAFaz'
import {
  candidatosDoInicioAutomatico,
  guardaDoInicioAutomatico,
  textoDeInicioAutomatico,
} from '../fazer/rondaInicioAutomatico'
import type { GuardaDaRonda, Ronda } from '../tipos'

interface Props {
  ronda: Ronda
  execucoes: readonly RondaSemTrilha[]
  podeEditar: boolean
  agora: number
}

export function InicioAutomatico({ ronda, execucoes, podeEditar, agora }: Props) {
  const { gravar, gravando } = useGravacao({ frase: () => 'Não consegui salvar o início automático.' })
  const ativo = ronda.inicioAutomatico?.ativo === true
  // An inactive round passes null in place of its post, so no team is requested for it.
  const { data: equipe } = useDoc('rondas_equipe', ronda.status === 'Inativo' ? null : ronda.postoId)
  const candidatos = candidatosDoInicioAutomatico(ronda, equipe)
  const escolhido = guardaDoInicioAutomatico(ronda, equipe)
  // The second test runs the same lookup with and without the team. If the round alone still names
  // someone but the team no longer confirms them, that person has left. It counts only while
  // automatic start is on.
  const saiu = saiuQuemAFazia(ronda, equipe) || (ativo && !escolhido && !!guardaDoInicioAutomatico(ronda))

  // Used by both the switch and the selector. With no guard the id and name are written blank, and
  // prestador is included only when true. Switching off still sends the current choice, so it
  // remains stored for the next time.
  const salvar = (ligar: boolean, guarda: GuardaDaRonda | null | undefined) =>
    gravar(async () => {
      await updateItem('rondas', ronda.id, {
        inicioAutomatico: {
          ativo: ligar,
          funcionarioId: guarda?.funcionarioId ?? '',
          funcionarioNome: guarda?.nome ?? '',
          ...(guarda?.prestador && { prestador: true }),
        },
      })
      return ligar
        ? 'Início automático ligado — a ronda começa sozinha quando o app estiver aberto no celular.'
        : 'Início automático desligado.'
    })

  // With nobody chosen, switching on takes the sole candidate if there is exactly one. With two or
  // more it saves the start without a person, and the selector then appears for the choice to be
  // made.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm text-slate-600">
      <Botao
        variante="secundario"
        role="switch"
        aria-checked={ativo}
        disabled={!podeEditar || gravando}
        title="Faz a ronda começar sozinha no celular do posto, sem ninguém tocar em nada"
        onClick={() => salvar(!ativo, escolhido ?? (candidatos.length === 1 ? candidatos[0] : null))}
      >
        {ativo ? 'Inicia sozinha' : 'Iniciar sozinha'}
      </Botao>
      {saiu && <p className="text-red-700">Quem fazia esta ronda saiu. Escolha outra pessoa.</p>}
      {ativo && candidatos.length < 2 && escolhido && (
        <p>
          A ronda é de <span className="font-medium text-slate-900">{escolhido.nome}</span>.
        </p>
      )}
      {ativo && candidatos.length > 1 && (
        <CampoForm label="De quem é a ronda?" className="w-60">
          <Selecao
            value={escolhido?.funcionarioId ?? ''}
            disabled={!podeEditar || gravando}
            opcoes={candidatos.map(({ funcionarioId, nome }) => ({ id: funcionarioId, nome }))}
            ordenar
            aoEscolher={id =>
              salvar(
                true,
                candidatos.find(({ funcionarioId }) => funcionarioId === id),
              )
            }
          />
        </CampoForm>
      )}
      {ativo && (
        <p className="min-w-0 flex-1 basis-80">
          {textoDeInicioAutomatico(ronda, execucoes, agora, equipe)} O vigilante vê a ronda no celular (o Android exige
          a notificação “Ronda em andamento” para manter o GPS ligado), e o relatório marca a volta como iniciada
          automaticamente.
        </p>
      )}
    </div>
  )
}
