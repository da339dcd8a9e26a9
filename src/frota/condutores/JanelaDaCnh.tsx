/*
 * Edits one person's driving licence: number, categories and expiry date. The form starts from the
 * stored licence and is kept beside an untouched copy of its opening values; gravarCnh receives
 * both, so that only what changed here is written. pendenciasDaCnh runs on each render, and the
 * save button stays disabled while it returns anything.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses, soDigitos } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { fraseDaFalha } from '../falhas'
import { CATEGORIAS_DA_CNH } from '../regras/cnh'
import type { CnhDoCondutor, PessoaDaFrota } from '../tipos'
import { DESCRICOES_DAS_CATEGORIAS, pendenciasDaCnh, trocarCategoria } from './condutor'
import { type FormularioDaCnh, gravarCnh } from './gravarCnh'

interface Props {
  pessoa: PessoaDaFrota
  /**
   * Null when the person has no licence yet; the fields then start empty and saving creates the
   * document.
   */
  cnh: CnhDoCondutor | null
  aoFechar: () => void
}

export function JanelaDaCnh({ pessoa: { uid, nome }, cnh, aoFechar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  // State without a setter, so this snapshot stays fixed while the window is mounted, even if cnh
  // changes underneath. Recomputing it on each render would make a colleague's newer value look
  // like the starting point, and the stale form value would then count as an edit.
  const [aoAbrir] = useState<FormularioDaCnh>({
    numero: cnh?.numero ?? '',
    categorias: cnh?.categorias ?? '',
    validade: cnh?.validade ?? '',
  })
  // Starts as the same object as aoAbrir, so updates must build a new object, as the handlers
  // below do with a spread. Changing form in place would alter the snapshot too, and no difference
  // would be left to save.
  const [form, setForm] = useState(aoAbrir)
  const { gravar, gravando } = useGravacao({
    frase: fraseDaFalha('Não foi possível salvar a CNH', 'só o Administrador, o Operacional e o RH gravam a CNH'),
  })
  // Derived from form and not stored, so the list of pending items and the disabled button cannot
  // drift apart.
  const pendencias = pendenciasDaCnh(form)

  async function salvar() {
    // The actor's uid and name are stamped on the record, so nothing is written without a session.
    if (!ator) return notificar('Sua sessão não está aberta: entre de novo para gravar a CNH.', 'error')
    const feito = await gravar(async () => {
      await gravarCnh({ uid, nome }, aoAbrir, form, ator)
      return `CNH de ${nome} salva.`
    })
    // Closes only on a truthy result from gravar; otherwise the window stays open with what was
    // typed.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`CNH de ${nome}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar a CNH', gravando, disabled: pendencias.length > 0, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm
          label="Número da CNH (registro)"
          required
          hint="Os 11 dígitos do campo nº registro, impresso na CNH."
        >
          <CampoTexto
            value={form.numero}
            inputMode="numeric"
            placeholder="00000000000"
            autoComplete="off"
            aoMudar={texto => setForm({ ...form, numero: soDigitos(texto).slice(0, 11) })}
          />
        </CampoForm>
        <GrupoForm
          label="Categoria (pode ser mais de uma, ex.: AB)"
          hint={`${CATEGORIAS_DA_CNH.map(letra => `${letra}: ${DESCRICOES_DAS_CATEGORIAS[letra]}`).join(' · ')}.`}
        >
          <div className="flex gap-2">
            {CATEGORIAS_DA_CNH.map(letra => {
              // categorias is a string of letters, so 'AB' marks both A and B as pressed.
              // trocarCategoria adds or removes the one clicked.
              const tem = form.categorias.includes(letra)
              return (
                <button
                  key={letra}
                  type="button"
                  title={DESCRICOES_DAS_CATEGORIAS[letra]}
                  aria-pressed={tem}
                  onClick={() => setForm({ ...form, categorias: trocarCategoria(form.categorias, letra) })}
                  className={juntarClasses(
                    'alvo size-11 rounded-md border font-semibold',
                    tem ? 'border-marca-500 bg-marca-50 text-marca-800' : 'border-slate-300 text-slate-700',
                  )}
                >
                  {letra}
                </button>
              )
            })}
          </div>
        </GrupoForm>
        <CampoForm
          label="Validade"
          required
          hint="A data impressa na CNH — não a do exame. A trava conta a partir dela."
        >
          <CampoData value={form.validade} aoMudar={validade => setForm({ ...form, validade })} />
        </CampoForm>
        {pendencias.length > 0 && (
          <ul className="text-sm text-amber-800">
            {pendencias.map(pendencia => (
              <li key={pendencia}>• {pendencia}</li>
            ))}
          </ul>
        )}
        {cnh?.liberacao && (
          <p className="text-sm text-slate-600">
            A liberação do Administrador continua como está (até {diaBr(cnh.liberacao.ate)}) — salvar a CNH não mexe
            nela.
          </p>
        )}
      </div>
    </Janela>
  )
}
