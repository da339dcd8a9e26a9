/*
 * Shows and edits the person's own rule for vouchers on days of absence, which replaces what the
 * convention and the post's contract say. The section reads the stored rule and opens a window
 * that works on a local draft. On saving, the draft is validated, compared with the stored rule
 * and written straight to the record, with a start date if the rule changed. The window closes
 * only when the write succeeds, so a failure keeps what was typed.
 */
import { passouAOutro } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import { dataDaResposta } from '@/cadastro/ficha/mudancasComPassado'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { desdeQuandoAoAbrir, erroDoDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { DescontoPeloContrato } from '@/escalas/postos/DescontoPeloContrato'
import { excecaoComClausula, lerExcecaoDeAusencia, ROTULOS_DAS_AUSENCIAS } from '../politica/ausencias'
import type { ExcecaoDeAusencia, MotivoDeAusencia } from '../tipos'

const TITULO = 'Vales nas ausências'
const TEXTOS = { incluir: 'Exceção desta pessoa', clausula: 'Cláusula ou aditivo', herda: 'Como no posto' }

interface PropsDaJanela extends PropsDaAba {
  guardada: ExcecaoDeAusencia | null
  aoFechar: () => void
}

/** Grava na hora, sem esperar o botão da ficha. */
function JanelaDaExcecao({ ficha, guardada, aoFechar }: PropsDaJanela) {
  // Null means the rule was taken out, while the empty object is a draft still to be filled in.
  // The window opens with the draft when nothing is stored, so its fields are ready to use.
  const [regra, setRegra] = useState<ExcecaoDeAusencia | null>(guardada ?? { motivos: {}, clausula: '' })
  const { gravar, gravando } = useGravacao()
  // Passed as a function so the initial answer is computed once, when the window is mounted, and
  // later renders keep what the person chose.
  const [resposta, setResposta] = useState(() => desdeQuandoAoAbrir(ficha.guardada?.admissao))
  // What will really be stored: a draft lacking its clause or any change comes back empty, and the
  // validation below relies on that to tell it from a removal.
  const descontoDoDiaDaPessoa = excecaoComClausula(regra)
  // Compares the final rule and not the draft. Reopening and saving the same rule asks for no date
  // and records none.
  const mudou = passouAOutro(guardada, descontoDoDiaDaPessoa)
  // A null regra passes, since removing the rule needs no clause. The date is required only if the
  // rule changed, because its field is not even shown otherwise.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    regra:
      !!regra && !descontoDoDiaDaPessoa && 'Escreva a cláusula e diga o que muda em alguma ausência — ou tire a regra.',
    desde: mudou && erroDoDesdeQuando(resposta),
  }))

  async function salvar() {
    if (cobrarErros()) return
    const feito = regra ? 'Exceção gravada na ficha.' : 'Exceção apagada.'
    // Falls back to an empty record when there is no stored one. With no change it stays
    // undefined, and the spread below then leaves the key out instead of writing undefined.
    const valeDesde = mudou && resposta ? dataDaResposta(ficha.guardada ?? {}, resposta) : undefined
    const mudanca = { descontoDoDiaDaPessoa, ...(valeDesde && { valeDesde }) }
    // gravarAgora is wrapped to resolve to an empty text, as its own result is not wanted here.
    // The window closes only if gravar reports success.
    if (await gravar(() => ficha.gravarAgora(mudanca, feito).then(() => ''), 'gravar a exceção')) aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={TITULO}
      principal={{ rotulo: 'Gravar', fazendo: 'Gravando…', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-3">
        <DescontoPeloContrato regra={regra} erro={erros.regra} mudar={setRegra} textos={TEXTOS} />
        {mudou && (
          <DesdeQuando
            porMes
            valor={resposta}
            aoMudar={setResposta}
            valia={guardada ? resumo(guardada) : ''}
            error={erros.desde}
          />
        )}
      </div>
    </Janela>
  )
}

/**
 * Lists the absences by the keys present in motivos, without saying what changes in each. Serves
 * both the section's text and the former value shown beside the start date.
 */
function resumo({ motivos, clausula }: ExcecaoDeAusencia): string {
  const ausencias = Object.keys(motivos).map(motivo => ROTULOS_DAS_AUSENCIAS[motivo as MotivoDeAusencia])
  return `Regra própria em dia de ${ausencias.join(', ')}${clausula ? ` (${clausula})` : ''}`
}

export function ValesNasAusencias({ ficha }: PropsDaAba) {
  // The window is mounted only while this is true, so cancelling discards the draft and the next
  // opening starts again from the stored rule.
  const [aberta, setAberta] = useState(false)
  // Read from the stored record and not from the form, because this rule is saved on its own and
  // never waits in the form.
  const guardada = lerExcecaoDeAusencia(ficha.guardada?.descontoDoDiaDaPessoa)
  // A new record has nowhere to save the rule yet. The return comes after the hook so that the
  // hook order stays the same once the id exists.
  if (!ficha.id) return null
  return (
    <SecaoDaPagina>
      <CartaoTitulo
        acoes={
          ficha.pode.editar && (
            <Botao variante="escritorio" onClick={() => setAberta(true)}>
              {guardada ? 'Mudar a regra' : 'Dar regra própria'}
            </Botao>
          )
        }
      >
        {TITULO}
      </CartaoTitulo>
      <p className="text-sm text-slate-700">
        {guardada ? `${resumo(guardada)}.` : 'Como dizem a convenção e o contrato do posto.'}
      </p>
      {aberta && <JanelaDaExcecao ficha={ficha} guardada={guardada} aoFechar={() => setAberta(false)} />}
    </SecaoDaPagina>
  )
}
