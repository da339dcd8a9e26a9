/*
 * Shows one person's declaration next to what differs from the record and, when no difference
 * impedes it, lets the user save the check. What is drawn follows `declaracao`: while it is absent
 * there is a skeleton, when it was refused there is its reason, and when it was read there are its
 * values and one notice per divergence. The save button, the checkbox and the plain close button
 * all follow from the same `podeGravar`, so they cannot disagree. Saving and closing belong to the
 * parent; the state kept here is the checkbox.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Valores } from '@/data/ui/pagina/Valores'
import type { LinhaDaFila } from './casarLoteDeDeclaracoes'
import { type DeclaracaoLida, type DivergenciaDaPf, oQueFicaNoCadastro, temImpedimento } from './declaracaoDaPf'
import type { ConferenciaAberta } from './useConferenciaDaPf'

/**
 * An undefined or empty value gives a dash without colour, so green and red appear only where
 * there is something to judge.
 */
const comTom = (valor: string | undefined, bom: boolean) =>
  valor ? <span className={`font-semibold ${bom ? 'text-emerald-700' : 'text-red-700'}`}>{valor}</span> : '—'

const GRAVIDADE: Record<DivergenciaDaPf['gravidade'], Gravidade> = {
  impede: 'impede',
  corrigir: 'atencao',
  aviso: 'info',
}

/**
 * Keyed by the text of the boolean, because the lookup turns `temBiometriaNaPf` into a string.
 * Undefined, when the declaration does not tell, is caught before the lookup and shows a dash.
 */
const BIOMETRIA = { true: 'Sim', false: 'Não' }

interface PropsDoConteudo {
  lida: DeclaracaoLida
  linha: LinhaDaFila
  divergencias: DivergenciaDaPf[]
}

function ConteudoDaDeclaracao({ lida, linha, divergencias }: PropsDoConteudo) {
  // The date turns red only when its own field has an `impede` divergence. A date that merely
  // differs from the record, a `corrigir`, stays green, since the one shown here is the
  // declaration's.
  const validade = (campo: DivergenciaDaPf['campo'], dia: string | undefined) =>
    comTom(diaBr(dia), !divergencias.some(d => d.campo === campo && d.gravidade === 'impede'))
  return (
    <>
      <Valores
        linhas={[
          ['Nome', lida.nome || '—'],
          ['CPF', formatarCpf(lida.cpf) || '—'],
          ['Tipo', lida.tipo || '—'],
          ['Situação', comTom(lida.situacao, lida.situacao === 'ATIVO')],
          ['Validade da CNV', validade('cnv', lida.cnvValidadeISO)],
          ['Validade da formação/reciclagem', validade('reciclagem', lida.reciclagemValidadeISO)],
          ['Habilitações', lida.habilitacoes.join(', ') || '—'],
          ['Biometria na PF', lida.temBiometriaNaPf === undefined ? '—' : BIOMETRIA[`${lida.temBiometriaNaPf}`]],
          ['Emitida em', diaBr(lida.emitidaEmISO) || '—'],
        ]}
      />
      <div className="mt-3 flex flex-col gap-2">
        {divergencias.length === 0 && <Aviso gravidade="certo">O cadastro já bate com a Polícia Federal.</Aviso>}
        {divergencias.map(divergencia => (
          <Aviso key={divergencia.campo} gravidade={GRAVIDADE[divergencia.gravidade]}>
            {divergencia.texto}
            {oQueFicaNoCadastro(divergencia, linha, temImpedimento(divergencias))}
          </Aviso>
        ))}
      </div>
    </>
  )
}

interface PropsDaJanela {
  aberta: ConferenciaAberta
  gravando: boolean
  aoGravar: (guardarPdf: boolean) => void
  aoFechar: () => void
}

export function JanelaDaConferencia({ aberta, gravando, aoGravar, aoFechar }: PropsDaJanela) {
  const { linha, declaracao, divergencias } = aberta
  const [guardarPdf, setGuardarPdf] = useState(true)
  // Without a declaration, or with one that was refused, this is falsy: the main action disappears
  // and the footer offers Fechar instead.
  const podeGravar = declaracao?.ok && !temImpedimento(divergencias)
  return (
    <Janela
      open
      title={linha.nome}
      subtitulo="Declaração da Polícia Federal"
      aoFechar={aoFechar}
      footer={!podeGravar && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={
        podeGravar && {
          rotulo: 'Gravar conferência',
          fazendo: 'Gravando…',
          gravando,
          // The checkbox is read at the moment of the click, so the parent needs no copy of it.
          aoClicar: () => aoGravar(guardarPdf),
        }
      }
    >
      {!declaracao && <Esqueleto linhas={6} altura="h-7" />}
      {declaracao && !declaracao.ok && (
        <Aviso gravidade="impede" papel="alert">
          {declaracao.motivo}
        </Aviso>
      )}
      {declaracao?.ok && (
        <>
          <ConteudoDaDeclaracao lida={declaracao} linha={linha} divergencias={divergencias} />
          {podeGravar && (
            <LinhaDeMarcar checked={guardarPdf} aoMudar={setGuardarPdf}>
              Guardar o PDF como prova da conferência
            </LinhaDeMarcar>
          )}
        </>
      )}
    </Janela>
  )
}
