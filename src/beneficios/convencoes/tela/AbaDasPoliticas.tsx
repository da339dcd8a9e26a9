/*
 * Shows the benefit policies as cards and opens the window for editing, activating or making a
 * company agreement. The state holds just the window kind and a policy id; the policy itself is
 * looked up in the current list at each render. Changes go through the shared tela object, whose
 * gravando and podeEditar decide which buttons appear and whether they respond.
 */
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { PoliticaBeneficio } from '../../tipos'
import { acharPolitica } from '../lista'
import { descartarRascunho } from '../politicaBeneficioEdicao'
import { avisosDaPolitica } from '../textos'
import { CartaoDaPolitica } from './CartaoDaPolitica'
import { EditorDaPolitica } from './EditorDaPolitica'
import { AcordoDeEmpresa, ConferirEAtivar } from './janelas'
import { NovoRascunho } from './NovoRascunho'
import { nomesDasEmpresas } from './pecas'
import type { TelaDasConvencoes } from './useConvencoesDoBeneficio'

type Janela = 'editar' | 'ativar' | 'acordo'

/**
 * Falls back to a generic subject because a draft may still have no name.
 */
const confirmarDescarte = ({ nome }: PoliticaBeneficio) =>
  pedirConfirmacao({
    titulo: 'Descartar este rascunho?',
    tom: 'perigo',
    mensagem: `"${nome || 'O rascunho'}" sai da lista. Ele ainda não valia para ninguém: o vale de ninguém muda.`,
    confirmar: 'Descartar',
    cancelar: 'Manter',
  })

export function AbaDasPoliticas({ tela }: { tela: TelaDasConvencoes }) {
  const { politicas, podeEditar, gravando, aplicar } = tela
  const empresas = useCollection('empresas').data
  const [aberta, setAberta] = useState<{ janela: Janela; id: string } | null>(null)
  // Looking the policy up again keeps an open window on current data. If the id is not in the
  // list, nothing is shown, so a window asked for a just created draft appears once the list
  // contains it.
  const emFoco = aberta && acharPolitica(politicas, aberta.id)
  const daJanela = emFoco && { tela, politica: emFoco, aoFechar: () => setAberta(null) }
  // Also passed as aoCriar, so creating a draft or an agreement leads straight into its editor.
  const editar = (id: string) => setAberta({ janela: 'editar', id })
  const ativas = politicas.filter(({ situacao }) => situacao === 'ativa')
  // A policy with a successor is still 'ativa', so it is separated by substituidaPor and not by
  // situacao.
  const substituidas = ativas.filter(({ substituidaPor }) => substituidaPor)

  async function descartar(politica: PoliticaBeneficio) {
    // Nothing is applied unless the question is confirmed. The new list is built from the
    // politicas of this render.
    if (await confirmarDescarte(politica))
      await aplicar(descartarRascunho({ politicas, id: politica.id }), 'Rascunho descartado.')
  }

  function acoesDa(politica: PoliticaBeneficio) {
    // Every action of a card is disabled while a write is in progress, so a second one can't start
    // from these buttons.
    const botao = (rotulo: string, aoClicar: () => void) => (
      <Botao variante="escritorio" disabled={gravando} onClick={aoClicar}>
        {rotulo}
      </Botao>
    )
    const abrir = (janela: Janela) => () => setAberta({ janela, id: politica.id })
    // Without edit permission, or once a successor exists, the same window opens under the label
    // 'Ver' and no other action is offered.
    if (!podeEditar || politica.substituidaPor) return botao('Ver', abrir('editar'))
    // Whatever is not 'ativa' is treated as a draft. Activating and discarding exist only for
    // drafts; a company agreement starts only from an active policy that is not itself an ACT.
    const rascunho = politica.situacao !== 'ativa'
    return (
      <>
        {botao('Editar', abrir('editar'))}
        {rascunho && botao('Conferir e ativar', abrir('ativar'))}
        {rascunho && botao('Descartar', () => descartar(politica))}
        {!rascunho && politica.instrumento !== 'ACT' && botao('Acordo de empresa', abrir('acordo'))}
      </>
    )
  }

  // Notices are skipped for replaced versions. For the others the whole list is passed along,
  // since a notice may depend on the other policies.
  const cartao = (politica: PoliticaBeneficio) => (
    <CartaoDaPolitica
      key={politica.id}
      politica={politica}
      empresas={nomesDasEmpresas(politica.empresaIds, empresas)}
      avisos={politica.substituidaPor ? [] : avisosDaPolitica(politica, politicas)}
      acoes={acoesDa(politica)}
    />
  )

  // Drafts come first, then the versions without a successor, and the replaced ones sit folded at
  // the end. The key on the editor remounts it when another policy is opened, so values typed for
  // one never carry over to the next.
  return (
    <div className="flex flex-col gap-3">
      {podeEditar && <NovoRascunho tela={tela} aoCriar={editar} />}
      {!politicas.length && (
        <Vazio
          titulo="Nenhuma convenção de benefício"
          dica="Todo mundo sai pelo perfil de benefício. Comece por um rascunho: da tabela, do PDF da convenção ou em branco."
        />
      )}
      {politicas.filter(({ situacao }) => situacao !== 'ativa').map(cartao)}
      {ativas.filter(({ substituidaPor }) => !substituidaPor).map(cartao)}
      {substituidas.length > 0 && (
        <details>
          <summary className="cursor-pointer py-2 text-sm font-medium text-slate-700">
            Versões substituídas ({substituidas.length})
          </summary>
          <div className="flex flex-col gap-3">{substituidas.map(cartao)}</div>
        </details>
      )}
      {daJanela && aberta.janela === 'editar' && <EditorDaPolitica key={aberta.id} {...daJanela} />}
      {daJanela && aberta.janela === 'ativar' && <ConferirEAtivar {...daJanela} />}
      {daJanela && aberta.janela === 'acordo' && <AcordoDeEmpresa {...daJanela} aoCriar={editar} />}
    </div>
  )
}
