import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { type DeclaracaoLida, type DivergenciaDaPf, oQueFicaNoCadastro, temImpedimento } from './declaracaoDaPf'
import type { LinhaDaFila } from './loteDeDeclaracoes'
import type { ConferenciaAberta } from './useConferenciaDaPf'

interface PropsDaLinha {
  rotulo: string
  valor: string | undefined
  tom?: 'bom' | 'ruim' | undefined
}

const COR = { bom: 'text-emerald-700', ruim: 'text-red-700' }

/** Um campo da declaração, como a Polícia Federal o escreveu. */
const LinhaDaDeclaracao = ({ rotulo, valor, tom }: PropsDaLinha) => (
  <div className="flex items-baseline justify-between gap-4 py-1.5 text-sm">
    <dt className="text-slate-600">{rotulo}</dt>
    <dd className={juntarClasses('min-w-0 text-right font-bold break-words', tom && COR[tom])}>{valor || '—'}</dd>
  </div>
)

const GRAVIDADE: Record<DivergenciaDaPf['gravidade'], Gravidade> = {
  impede: 'impede',
  corrigir: 'atencao',
  aviso: 'info',
}

const BIOMETRIA = { true: 'Sim', false: 'Não' }

interface PropsDoConteudo {
  lida: DeclaracaoLida
  linha: LinhaDaFila
  divergencias: DivergenciaDaPf[]
}

function ConteudoDaDeclaracao({ lida, linha, divergencias }: PropsDoConteudo) {
  const tomDaValidade = (campo: DivergenciaDaPf['campo'], dia: string | undefined) => {
    if (!dia) return undefined
    return divergencias.some(d => d.campo === campo && d.gravidade === 'impede') ? 'ruim' : 'bom'
  }
  return (
    <>
      <dl className="divide-y divide-slate-100">
        <LinhaDaDeclaracao rotulo="Nome" valor={lida.nome} />
        <LinhaDaDeclaracao rotulo="CPF" valor={formatarCpf(lida.cpf)} />
        <LinhaDaDeclaracao rotulo="Tipo" valor={lida.tipo} />
        <LinhaDaDeclaracao
          rotulo="Situação"
          valor={lida.situacao}
          tom={lida.situacao ? (lida.situacao === 'ATIVO' ? 'bom' : 'ruim') : undefined}
        />
        <LinhaDaDeclaracao
          rotulo="Validade da CNV"
          valor={diaBr(lida.cnvValidadeISO)}
          tom={tomDaValidade('cnv', lida.cnvValidadeISO)}
        />
        <LinhaDaDeclaracao
          rotulo="Validade da formação/reciclagem"
          valor={diaBr(lida.reciclagemValidadeISO)}
          tom={tomDaValidade('reciclagem', lida.reciclagemValidadeISO)}
        />
        <LinhaDaDeclaracao rotulo="Habilitações" valor={lida.habilitacoes.join(', ')} />
        <LinhaDaDeclaracao
          rotulo="Biometria na PF"
          valor={lida.temBiometriaNaPf === undefined ? '' : BIOMETRIA[`${lida.temBiometriaNaPf}`]}
        />
        <LinhaDaDeclaracao rotulo="Emitida em" valor={diaBr(lida.emitidaEmISO)} />
      </dl>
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
