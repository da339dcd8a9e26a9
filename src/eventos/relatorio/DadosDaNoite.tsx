/*
 * Holds the form fields for two steps of the night's report: what happened during the operation,
 * and how it was closed. No component here keeps state of its own: values are read from f, and
 * each edit goes straight to mudar as a partial change. Nested objects and lists are rebuilt in
 * full before being passed on, so an edit to one field has to carry its neighbours with it.
 */
import { Trash2 } from 'lucide-react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { RISCOS_PADRAO } from './relatorio'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

/**
 * Upper limits for what can be typed; a larger number is lowered to the limit and not refused.
 */
const MAIOR_PUBLICO = 9_999_999
const MAIOR_QUANTIDADE = 9_999

/**
 * Drops whatever is not a digit before converting, so "1.500" gives 1500 and "-3" gives 3. Text
 * without digits gives 0, which is why a caller that must tell blank from zero has to test for a
 * digit first.
 */
const inteiroDe = (texto: string, maximo: number) => Math.min(maximo, Number(texto.replace(/\D/g, '')))

/**
 * Each row is edited and removed by its index in the list. A new row starts with an empty name and
 * a quantity of 1, and clearing the quantity field leaves 0 and not a blank.
 */
function Equipamentos({ f: { equipamentos }, mudar }: RelatorioNaTela) {
  return (
    <GrupoForm label="Equipamentos usados">
      <div className="flex flex-col gap-2">
        {equipamentos.map(({ item, quantidade }, i) => {
          // Copies the list with row i replaced: the current item and quantity come first, then
          // the change on top, so changing the name keeps the quantity. The array in f is left
          // untouched.
          const trocar = (mudanca: Partial<(typeof equipamentos)[number]>) =>
            mudar({ equipamentos: equipamentos.with(i, { item, quantidade, ...mudanca }) })
          return (
            // Pela posição: o nome do item muda enquanto se digita.
            <div key={i} className="flex items-center gap-2">
              <CampoTexto
                aria-label={`Equipamento ${i + 1}`}
                placeholder="Rádio comunicador"
                maxLength={80}
                value={item}
                aoMudar={novo => trocar({ item: novo })}
              />
              <CampoTexto
                aria-label={`Quantidade do equipamento ${i + 1}`}
                inputMode="numeric"
                className="w-16 text-right"
                value={String(quantidade)}
                aoMudar={novo => trocar({ quantidade: inteiroDe(novo, MAIOR_QUANTIDADE) })}
              />
              <BotaoIcone
                title={`Remover o equipamento ${i + 1}`}
                onClick={() => mudar({ equipamentos: equipamentos.toSpliced(i, 1) })}
              >
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </div>
          )
        })}
        <BotaoAdicionar onClick={() => mudar({ equipamentos: [...equipamentos, { item: '', quantidade: 1 }] })}>
          Acrescentar equipamento
        </BotaoAdicionar>
      </div>
    </GrupoForm>
  )
}

/**
 * A blank audience is saved as null and a typed "0" as 0, because FechamentoDaNoite treats null as
 * not yet answered. The risk list joins the standard risks with those already in the report; the
 * Set removes repeats, so a saved risk outside the standard list still gets its own line and can
 * be unticked.
 */
export function DadosDaNoite(relatorio: RelatorioNaTela) {
  const { f, mudar } = relatorio
  const { publicoAproximado, riscos, dinamica } = f
  // Spreads the current dinamica first; without it, setting the briefing time would drop the text
  // and the bathroom round.
  const mudarDinamica = (mudanca: Partial<typeof dinamica>) => mudar({ dinamica: { ...dinamica, ...mudanca } })
  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        <CampoForm label="Público aproximado">
          <CampoTexto
            inputMode="numeric"
            value={publicoAproximado === null ? '' : String(publicoAproximado)}
            aoMudar={texto => mudar({ publicoAproximado: /\d/.test(texto) ? inteiroDe(texto, MAIOR_PUBLICO) : null })}
          />
        </CampoForm>
        <CampoForm label="Briefing às">
          <CampoHora value={dinamica.briefingAs} aoMudar={hora => mudarDinamica({ briefingAs: hora || null })} />
        </CampoForm>
      </div>
      <Equipamentos {...relatorio} />
      <GrupoForm label="Riscos identificados">
        {[...new Set([...RISCOS_PADRAO, ...riscos])].map(risco => (
          <LinhaDeMarcar
            key={risco}
            checked={riscos.includes(risco)}
            aoMudar={marcado => mudar({ riscos: marcado ? [...riscos, risco] : riscos.filter(r => r !== risco) })}
          >
            {risco}
          </LinhaDeMarcar>
        ))}
      </GrupoForm>
      <LinhaDeMarcar checked={dinamica.rondaBanheiros} aoMudar={rondaBanheiros => mudarDinamica({ rondaBanheiros })}>
        Houve ronda nos banheiros
      </LinhaDeMarcar>
      <CampoForm label="Como foi a operação" hint="Em branco, sai o texto de sempre.">
        <CaixaDeTexto maxLength={4_000} value={dinamica.texto} aoMudar={texto => mudarDinamica({ texto })} />
      </CampoForm>
    </>
  )
}

/**
 * Cleared times are stored as null through hora || null, and the step in FechamentoDaNoite counts
 * as done only when both times are filled.
 */
export function EncerramentoDaNoite({ f: { encerramento, coordenacao }, mudar }: RelatorioNaTela) {
  const mudarFim = (mudanca: Partial<typeof encerramento>) => mudar({ encerramento: { ...encerramento, ...mudanca } })
  // The first item of each pair is the key inside coordenacao, the second is the label on screen.
  // The as const keeps the keys as literal types, which lets coordenacao[campo] type-check.
  const nomes = [
    ['operacional', 'Coordenação operacional'],
    ['geral', 'Coordenação geral'],
    ['administrativo', 'Administrativo'],
  ] as const
  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        <CampoForm label="Gerência encerrou às">
          <CampoHora
            value={encerramento.gerenciaEncerrouAs}
            aoMudar={hora => mudarFim({ gerenciaEncerrouAs: hora || null })}
          />
        </CampoForm>
        <CampoForm label="Varredura final às">
          <CampoHora value={encerramento.varreduraAs} aoMudar={hora => mudarFim({ varreduraAs: hora || null })} />
        </CampoForm>
      </div>
      <CampoForm label="Observações do encerramento">
        <CaixaDeTexto maxLength={4_000} value={encerramento.texto} aoMudar={texto => mudarFim({ texto })} />
      </CampoForm>
      {nomes.map(([campo, rotulo]) => (
        <CampoForm key={campo} label={rotulo}>
          <CampoTexto
            maxLength={120}
            value={coordenacao[campo]}
            aoMudar={nome => mudar({ coordenacao: { ...coordenacao, [campo]: nome } })}
          />
        </CampoForm>
      ))}
    </>
  )
}
