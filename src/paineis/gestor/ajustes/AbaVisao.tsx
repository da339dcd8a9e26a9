/*
 * Gives the Admin a card per sector with its state, open charges and last run, plus a button to
 * run it at once. Above the cards, a notice gathers the people who answered that a charge was not
 * theirs. Both are fed by one query on gestor_cobrancas: the notice picks by answer, and the cards
 * count what is open per person. Settings, team and reports come from GestorIaPage, so the cards
 * reflect the saved settings and not an unsaved draft.
 */
import { onde } from '@nuvem/cliente/banco'
import { Play } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { Ator } from '@/sessao/permissoes/ator'
import { contarAbertasPorPessoa, fraseDoNaoOlhado, resumoDasPessoas, SITUACOES_VIVAS } from '../cobranca'
import { pedirGestorAgora } from '../pedirGestorAgora'
import { descreverSemIa } from '../semIaPorque'
import { SETORES, type SetorDoGestor } from '../setores'
import type { CobrancaDoGestor, RelatorioDoGestor } from '../tipos'
import type { ConfigDoSetorDoGestor } from './configDoGestor'

interface Props {
  setores: Record<SetorDoGestor, ConfigDoSetorDoGestor>
  equipe: readonly Ator[]
  /**
   * Must arrive newest first, since each card takes the first report it finds for its sector.
   */
  relatorios: readonly RelatorioDoGestor[]
}

/** Quem recebeu e disse que não era com ele: é ao Admin que cabe trocar a quem se cobra. */
function NaoEComigo({
  cobrancas,
  nomes,
}: {
  cobrancas: readonly CobrancaDoGestor[]
  nomes: ReadonlyMap<string, string>
}) {
  // Filters by the answer alone, whatever the charge's situation. Each charge gives its own entry,
  // so someone who refused two rules is named twice, once with each rule's label.
  const trocar = cobrancas.filter(({ retorno }) => retorno === 'nao-e-comigo')
  if (!trocar.length) return null
  return (
    <Aviso gravidade="atencao">
      Responderam "Não é comigo":{' '}
      {trocar
        .map(
          ({ destinatarioUid, rotulo }) =>
            `${nomes.get(destinatarioUid) ?? seNaoVeio('usuarios', 'usuário removido')} (${rotulo})`,
        )
        .join(', ')}
      . Troque a quem cobrar na aba Setores.
    </Aviso>
  )
}

export function AbaVisao({ setores, equipe, relatorios }: Props) {
  const { gravar, gravando } = useGravacao()
  // Id of the sector being run, or empty. It only decides which button reads "Olhando…"; gravando
  // is what disables the buttons, on all the cards together, so a second sector cannot be started
  // from here during a run.
  const [rodando, setRodando] = useState('')
  // Também as dispensadas: quem diz que não é com ele dispensa a seguir, e ninguém cuidaria da pendência.
  const { data: vivas } = useCollection('gestor_cobrancas', onde('situacao', 'in', [...SITUACOES_VIVAS]))
  // Built once per render and shared by the notice and the counts, instead of searching the team
  // for each charge.
  const nomes = new Map(equipe.map(({ uid, nome }) => [uid, nome]))

  // Marks the sector, waits for the run inside gravar, then clears the mark. The callback returns
  // the summary sentence, which can be put together only after pedirGestorAgora answers, because
  // it quotes the numbers of charges opened and closed.
  async function rodar(setor: SetorDoGestor, agente: string) {
    setRodando(setor)
    await gravar(async () => {
      const { abertas: novas, fechadas, comIa, semIaPorque, naoOlhadas } = await pedirGestorAgora(setor)
      // A run without AI still produces a report, written as a list; the reason is then quoted in
      // brackets.
      const escrito = comIa ? 'com a IA' : `em lista (${descreverSemIa(semIaPorque)})`
      return `${agente}: ${pluralizar(novas, 'cobrança aberta', 'cobranças abertas')}, ${pluralizar(fechadas, 'fechada', 'fechadas')}. Relatório escrito ${escrito}. ${fraseDoNaoOlhado(naoOlhadas)}`.trim()
    })
    setRodando('')
  }

  return (
    <>
      <NaoEComigo cobrancas={vivas} nomes={nomes} />
      <div className="grid gap-4 lg:grid-cols-2">
        {SETORES.map(({ id, nome, agente }) => {
          const { ligado, horario } = setores[id]
          // find stops at the first match, which is the latest run because of the order in which
          // the reports arrive. A sector whose last run is older than the page's history window
          // gets undefined and reads "Ainda não rodou."
          const ultimo = relatorios.find(({ setor }) => setor === id)
          // vivas also contains dismissed charges, yet these do not show up in the text: with only
          // a dismissed one, the card reads "Nenhuma cobrança aberta."
          const pessoas = resumoDasPessoas(contarAbertasPorPessoa(vivas, nomes, { setor: id }))
          return (
            <SecaoDaPagina key={id} className="flex flex-col gap-2">
              <div className="flex flex-wrap items-center gap-2">
                <h3 className="font-semibold text-slate-900">{agente}</h3>
                <Selo tom={ligado ? 'ok' : 'neutro'}>{ligado ? `Ligado, às ${horario}` : 'Desligado'}</Selo>
              </div>
              <p className="text-sm text-slate-700">
                {pessoas ? `Cobranças abertas: ${pessoas}.` : 'Nenhuma cobrança aberta.'}
              </p>
              <p className="text-sm text-slate-600">
                {ultimo
                  ? `Última rodada: ${dataHoraBr(ultimo.em)}, ${pluralizar(ultimo.linhas.length, 'assunto', 'assuntos')}.`
                  : 'Ainda não rodou.'}
              </p>
              {!ligado && (
                <LinkDeRota
                  to={`/app/gestor-ia?aba=setores&setor=${id}`}
                  aria-label={`Ligar o ${agente}`}
                  className="alvo mt-auto inline-flex items-center self-start text-sm font-medium text-marca-700 hover:underline"
                >
                  Ligar
                </LinkDeRota>
              )}
              {ligado && (
                <Botao
                  variante="secundario"
                  className="mt-auto self-start"
                  icone={<Play aria-hidden size={15} />}
                  aria-label={`Rodar agora: ${nome}`}
                  disabled={gravando}
                  onClick={() => rodar(id, agente)}
                >
                  {rodando === id ? 'Olhando…' : 'Rodar agora'}
                </Botao>
              )}
            </SecaoDaPagina>
          )
        })}
      </div>
    </>
  )
}
