/*
 * Window that launches many entries at once, from a spreadsheet, from one form applied to several
 * people, or from the previous month. useLote turns the chosen source into a single batch result;
 * this component shows it, filters what will be written and passes that to gravarLote. The form
 * gives way to a progress message while the writing runs, and the window closes by itself only
 * when everything went in.
 */
import { useState } from 'react'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CamposDoLancamento } from '../janelas/CamposDoLancamento'
import type { MesDeLancar } from '../useMesDeLancar'
import { ConferenciaDoLote } from './ConferenciaDoLote'
import { EscolhaDaPlanilha } from './EscolhaDaPlanilha'
import { EscolhaDasPessoas } from './EscolhaDasPessoas'
import { gravarLote, idsDoLote } from './gravarLote'
import { type FonteDoLote, useLote } from './useLote'

const FONTES: Readonly<Record<FonteDoLote, string>> = {
  planilha: 'Planilha',
  pessoas: 'Várias pessoas',
  copia: 'Mês anterior',
}

export function JanelaDoLote({ mes, aoFechar }: { mes: MesDeLancar; aoFechar: () => void }) {
  const notify = useToast()
  const { competencia } = mes.contexto
  const [fonte, setFonte] = useState<FonteDoLote>('planilha')
  // Off at first: repeated lines stay out until the person asks for them.
  const [comRepetidos, setComRepetidos] = useState(false)
  // React calls idsDoLote once, as the initializer, and keeps the function it returns. A new
  // attempt in the same window therefore finds the ids of the previous one; creating it on each
  // render would lose them.
  const [idsDe] = useState(idsDoLote)
  // Null when nothing is being written. The same text is the progress message and the flag that
  // puts the main button in its writing state.
  const [andamento, setAndamento] = useState<string | null>(null)
  const { lote, planilha, setPlanilha, form, mudar, rubricas, escolhidas, setEscolhidas } = useLote(mes, fonte)
  // Exactly what the button counts and writes. Of 10 lines with 2 refused and 3 repeated, 5 go
  // without the box ticked and 8 with it.
  const corpos = lote.linhas.flatMap(({ corpo, repetido }) => (corpo && (comRepetidos || !repetido) ? corpo : []))
  const nomeDaEmpresa = (id: string) => mes.folha.empresas.find(empresa => empresa.id === id)?.nome ?? ''

  async function gravar() {
    const avancar = (feitos: number) => setAndamento(`Gravando: ${feitos} de ${corpos.length}…`)
    // Shown before the first wait, so the form leaves the screen at once.
    avancar(0)
    const { inteiro, frase } = await gravarLote(corpos, competencia, { idsDe, comRepetidos, aoAvancar: avancar })
    setAndamento(null)
    // The consent holds for one attempt. After a partial write, what already went in may come back
    // marked as repeated, and a box still ticked would send it again.
    setComRepetidos(false)
    notify(frase, inteiro ? 'success' : 'error')
    // After a partial write the window stays open, with the lines and the remembered ids ready for
    // another attempt.
    if (inteiro) aoFechar()
  }

  return (
    <Janela
      open
      size="xl"
      title="Lançar em lote"
      subtitulo={`Folha de ${mesBr(competencia)}`}
      aoFechar={aoFechar}
      principal={{
        rotulo: corpos.length ? `Gravar ${quantidadeComNome(corpos.length, 'lançamento', 'lançamentos')}` : 'Gravar',
        gravando: !!andamento,
        aoClicar: gravar,
      }}
    >
      {andamento ? (
        <p role="status" className="py-16 text-center text-sm text-slate-700">
          {andamento}
        </p>
      ) : (
        <div className="flex flex-col gap-4">
          <div>
            <Segmentos rotulo="De onde vêm os lançamentos" valor={fonte} opcoes={FONTES} aoMudar={setFonte} />
          </div>
          {mes.rubricas.erro && <Aviso>{mes.rubricas.erro}</Aviso>}
          {fonte === 'planilha' && <EscolhaDaPlanilha planilha={planilha} aoLer={setPlanilha} />}
          {fonte === 'pessoas' && (
            <>
              <GradeDoFormulario>
                <CamposDoLancamento
                  form={form}
                  mudar={mudar}
                  competencia={competencia}
                  rubricas={rubricas}
                  nomeDaEmpresa={mes.rubricas.empresasComRubrica.length > 1 ? nomeDaEmpresa : undefined}
                />
              </GradeDoFormulario>
              <EscolhaDasPessoas pessoas={mes.pessoas} escolhidas={escolhidas} aoMudar={setEscolhidas} />
            </>
          )}
          {lote.nota && <p className="text-sm text-slate-600">{lote.nota}</p>}
          {lote.erroDoArquivo && (
            <Aviso gravidade="impede" papel="alert">
              {lote.erroDoArquivo}
            </Aviso>
          )}
          {lote.repetidos > 0 && (
            <LinhaDeMarcar
              checked={comRepetidos}
              aoMudar={setComRepetidos}
              detalhe="Mesma pessoa, mesmo tipo e mesma quantia de outra linha ou de um lançamento que já está nesta folha."
            >
              Gravar também as linhas repetidas
            </LinhaDeMarcar>
          )}
          {lote.linhas.length > 0 && <ConferenciaDoLote lote={lote} />}
        </div>
      )}
    </Janela>
  )
}
