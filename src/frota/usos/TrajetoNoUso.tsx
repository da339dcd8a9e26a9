/*
 * Shows the GPS trail of whoever took the vehicle, limited to the time of the use. `TrajetoNoUso`
 * works out the time window once and checks the role; only then does it mount `Trajeto`, which
 * reads the trail, narrows it to the window and hands it to the map. Every other outcome, from a
 * refused role to an empty trail, ends in a short note.
 */
import { onde } from '@nuvem/cliente/banco'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { agoraEmMs } from '@/data/calendario/fuso'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import type { UsoDoVeiculo } from '../tipos'
import { MapaDoTrajeto } from './MapaDoTrajeto'
import { horaNoTrajeto, type JanelaDoTrajeto, janelaDoTrajeto, pontosDoTrajeto } from './trajeto'

const Nota = ({ children }: { children: ReactNode }) => <p className="text-sm text-slate-600">{children}</p>

/**
 * Exactly one of the two fields is present; a null state in `Trajeto` means the answer has not
 * come yet.
 */
type Leitura = { pontos: PontoDoRastro[]; falha?: undefined } | { pontos?: undefined; falha: string }

function Trajeto({ usoId, janela }: { usoId: string; janela: JanelaDoTrajeto }) {
  const { uid, nome, dias, aberto } = janela
  const [leitura, setLeitura] = useState<Leitura | null>(null)
  // `dias` must hold at least one day. For a single day, `de` and `ate` are the same.
  const de = dias[0]!
  const ate = dias.at(-1)!
  useEffect(() => {
    // Set by the cleanup, so an answer that arrives after unmounting, or after the person or days
    // changed, does not overwrite the state.
    let fechou = false
    lerUmaVez<PontoDoRastro & { id: string }>(
      'equipe_rastro',
      onde('uid', '==', uid),
      onde('dia', '>=', de),
      onde('dia', '<=', ate),
    ).then(
      pontos => fechou || setLeitura({ pontos }),
      erro => fechou || setLeitura({ falha: motivoDoErro(erro).slice(0, 120) }),
    )
    return () => {
      fechou = true
    }
  }, [uid, de, ate])
  // The query goes by whole days, so the points also pass through the window here before they are
  // shown.
  const pontos = useMemo(() => pontosDoTrajeto(leitura?.pontos ?? [], janela), [leitura, janela])

  const fim = aberto ? 'hora de agora' : 'devolução'
  const primeiro = pontos[0]
  const ultimo = pontos.at(-1)
  if (!leitura) return <Nota>Buscando o trajeto de {nome}…</Nota>
  // Tested against undefined, not for truth, so a failure with an empty message still counts as
  // one.
  if (leitura.falha !== undefined) return <Nota>Não consegui ler o rastro agora ({leitura.falha}).</Nota>
  // Also keeps `MapaDoTrajeto` from receiving an empty list, which it cannot draw.
  if (!primeiro || !ultimo)
    return (
      <Nota>
        Nenhum ponto de GPS deste uso: o aplicativo de campo de {nome} estava fechado ou sem sinal entre a retirada e a{' '}
        {fim}.
      </Nota>
    )
  const hora = horaNoTrajeto(pontos)
  return (
    <div className="flex flex-col gap-2">
      <MapaDoTrajeto usoId={usoId} pontos={pontos} />
      <Nota>
        {pontos.length} pontos de GPS de {nome}, das {hora(primeiro.em)} às {hora(ultimo.em)}.{' '}
        <a
          href={`https://www.openstreetmap.org/?mlat=${ultimo.lat}&mlon=${ultimo.lng}#map=17/${ultimo.lat}/${ultimo.lng}`}
          target="_blank"
          rel="noreferrer"
          className="font-medium text-marca-700 underline-offset-2 hover:underline"
        >
          Abrir o último ponto no mapa
        </a>
      </Nota>
      <Nota>Só dentro deste uso: antes da retirada e depois da {fim} a pessoa não é mostrada.</Nota>
    </div>
  )
}

/** Por onde andou quem levou o carro, só dentro do uso registrado. */
export function TrajetoNoUso({ uso }: { uso: UsoDoVeiculo }) {
  const { ator } = useAuth()
  // O fim de um uso aberto é a hora em que se pediu: a cada minuto, o mapa não recomeça.
  const [janela] = useState(() => janelaDoTrajeto(uso, agoraEmMs()))
  // A window that could not be set carries a `motivo`, shown in place of the trail.
  if ('motivo' in janela) return <Nota>{janela.motivo}</Nota>
  // Returning here leaves `Trajeto` unmounted, so the trail is not even requested for other roles.
  if (!ator || !temPapel(ator, ...OPERACAO))
    return (
      <Nota>
        O trajeto é o rastro do celular da pessoa: só quem cuida da operação (Administrador, Operacional e RH) o vê.
      </Nota>
    )
  return <Trajeto usoId={uso.id} janela={janela} />
}
