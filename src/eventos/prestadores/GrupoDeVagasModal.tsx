/*
 * Lets the office create a WhatsApp group that announces event work, and lists the groups of that
 * kind already recorded. The chosen people pass through publicoDePrestadores on each render, which
 * yields the ids to invite and the counts behind the subtitle and the note about who is left out.
 * Pressing the main button runs criar, which sends the name, the fixed description and those ids
 * to criarGrupoDeVagas and turns the reply into a closing phrase. The list of groups comes from a
 * separate collection read and shows a problem, a guest count with a link, or a waiting note for
 * each group.
 */
import { onde } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { AvisoConexaoNaoOficial } from '@/comunicacao/escritorio/conexao/AvisoConexaoNaoOficial'
import { SeloDoConector } from '@/comunicacao/escritorio/conexao/SeloDoConector'
import { useEstadoDoConector } from '@/comunicacao/escritorio/conexao/useEstadoDoConector'
import { criarGrupoDeVagas } from '@/comunicacao/escritorio/grupos/criarGrupoDeVagas'
import { publicoDePrestadores } from '@/comunicacao/escritorio/waQrMotor/prestadores'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'

/**
 * The same constant is shown in the window and sent with the request, so the text the user reads
 * before confirming is the text that goes out.
 */
const DESCRICAO_DO_GRUPO_DE_VAGAS =
  'Grupo de AVISOS de oportunidades de diária em eventos. Só a empresa escreve aqui. Quem tiver interesse responde no privado deste número; a confirmação é individual, pelo sistema. Ninguém é obrigado a responder, e sair do grupo é livre.'

interface Props {
  /** Quem recebe o convite para entrar. */
  prestadores: readonly Prestador[]
  aoFechar: () => void
}

/** O grupo do WhatsApp em que a empresa anuncia as diárias. */
export function GrupoDeVagasModal({ prestadores, aoFechar }: Props) {
  const conector = useEstadoDoConector()
  // Only groups whose tipo is 'vagas' are read, so groups of another kind never appear in the list
  // below.
  const { data: grupos } = useCollection('wa_qr_grupos', onde('tipo', '==', 'vagas'))
  // novoId is passed as the initializer, not called, so it runs at mount and not on later renders.
  // A second attempt in the same window therefore sends the same chave; opening the window again
  // produces another.
  const [chave] = useState(novoId)
  const [nome, setNome] = useState('Diárias em eventos')
  // Each person is tagged with the origin 'prestador' on a copy, leaving the records received as
  // props untouched.
  const publico = publicoDePrestadores(prestadores.map(um => ({ ...um, origem: 'prestador' })))
  // A count of zero short-circuits to 0 and filter(Boolean) removes it, so only real reasons
  // remain. With one person lacking a mobile and one blocked, the two entries join as "1 sem
  // celular válido e 1 inativa ou bloqueada"; with neither, the list is empty and the paragraph is
  // not rendered.
  const deFora = [
    publico.semTelefone && `${publico.semTelefone} sem celular válido`,
    publico.descartadosInativos &&
      pluralizar(publico.descartadosInativos, 'inativa ou bloqueada', 'inativas ou bloqueadas'),
  ].filter(Boolean)

  async function criar() {
    // A name made only of spaces is refused here, before any request leaves. The throw ends criar,
    // so the group is not asked for.
    if (!nome.trim()) throw recusa('Dê um nome ao grupo.')
    const { aConvidar, fora, estimativa } = await criarGrupoDeVagas({
      chave,
      nome: nome.trim(),
      descricao: DESCRICAO_DO_GRUPO_DE_VAGAS,
      prestadorIds: publico.ids,
    })
    // This count comes from the reply and not from publico, so it can report people the window had
    // counted as invited. The leading space belongs to the optional phrase: two people give " 2
    // pessoas ficam de fora.", none give an empty string.
    const semConvite = fora.length ? ` ${pluralizar(fora.length, 'pessoa fica', 'pessoas ficam')} de fora.` : ''
    // The final trim removes the space left after "na fila." when both the estimate and the
    // left-out phrase are empty.
    return `Grupo pedido: ${pluralizar(aConvidar, 'convite', 'convites')} na fila. ${estimativa}${semConvite}`.trim()
  }
  return (
    <JanelaDeAcao
      title="Grupo de vagas no WhatsApp"
      subtitulo={`Convida ${pluralizar(publico.comTelefone, 'pessoa', 'pessoas')}, cada uma na sua vez`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Criar o grupo', oQueSeFazia: 'criar o grupo', fazer: criar }}
    >
      <div>
        <SeloDoConector s={conector} />
      </div>
      <AvisoConexaoNaoOficial />
      {deFora.length > 0 && <p>Das escolhidas, ficam de fora: {deFora.join(' e ')}.</p>}
      <CampoForm label="Nome do grupo" required>
        <CampoTexto maxLength={60} value={nome} aoMudar={setNome} />
      </CampoForm>
      <p>
        <b>Descrição que vai no grupo:</b> {DESCRICAO_DO_GRUPO_DE_VAGAS}
      </p>
      {grupos.length > 0 && (
        <BlocoDaJanela titulo="Grupos que já existem">
          <ul className="divide-y divide-slate-100">
            {grupos.map(({ id, nome: doGrupo, link, problema, convidados }) => (
              <li key={id} className="flex items-center gap-3 py-2">
                <span className="min-w-0 flex-1">
                  <span className="block font-medium text-slate-900">{doGrupo}</span>
                  <span className="text-slate-600">
                    {problema ||
                      (link
                        ? pluralizar(Object.keys(convidados ?? {}).length, 'convidado', 'convidados')
                        : 'o computador do escritório ainda não o criou')}
                  </span>
                </span>
                {link && <BotaoCopiarLink link={link} deQue={doGrupo} />}
              </li>
            ))}
          </ul>
        </BlocoDaJanela>
      )}
    </JanelaDeAcao>
  )
}
