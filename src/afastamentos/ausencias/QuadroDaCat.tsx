/*
 * Shows the CAT deadline of one work accident and lets those who may edit record the date it was
 * issued. The deadline is recomputed on each render from the accident, the holidays and the
 * person's file. The date is saved on one of the accident's absence records, so an accident
 * without any shows nothing.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { updateItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type AcidenteDeTrabalho, foiFatal } from './acidentesDeTrabalho'
import { prazosDaCat } from './prazosDaCat'

/**
 * For each situation, the severity of the notice and then the classes of its main sentence.
 */
const APARENCIA = {
  atrasada: ['impede', 'font-semibold'],
  'no-prazo': ['atencao', ''],
  emitida: ['info', 'text-slate-600'],
} as const

export function QuadroDaCat({ acidente, podeEditar }: { acidente: AcidenteDeTrabalho; podeEditar: boolean }) {
  const notify = useToast()
  const { feriadosExtras } = useParametrosDP().config
  const { data: ficha } = useDoc('funcionarios', acidente.funcionarioId)
  const dias = acidente.lancamentos.flatMap(({ itens }) => itens)
  // Prefers the record that already holds the date, so a correction overwrites it instead of
  // leaving two dates in the group. Otherwise the first record receives it.
  const ondeSeGuarda = dias.find(dia => dia.catEmitidaEm) ?? dias[0]
  const catEmitidaEm = acidente.catEmitidaEm ?? ''
  // While the file is still loading `foiFatal` answers false, so the deadline may change once it
  // arrives.
  const comObito = { ...acidente, obito: foiFatal(acidente, ficha) }
  const [prazo] = prazosDaCat({ acidentes: [comObito], hoje: hoje(), feriadosExtras })
  if (!prazo || !ondeSeGuarda) return null
  const { id } = ondeSeGuarda
  const [gravidade, letra] = APARENCIA[prazo.situacao]

  async function gravar(dia: string) {
    // Completing the field with the same date writes nothing.
    if (dia === catEmitidaEm) return
    await updateItem(AUSENCIAS, id, { catEmitidaEm: dia }).catch(erro =>
      notify(mensagemDeErro(erro, 'gravar a data da CAT'), 'error'),
    )
  }

  return (
    <Aviso gravidade={gravidade}>
      <p className={letra}>{prazo.oQue}</p>
      {prazo.situacao !== 'emitida' && <p title={prazo.base}>{prazo.comoResolver}</p>}
      {podeEditar && (
        <div className="mt-2 w-48" data-sem-aviso>
          <CampoForm label="CAT emitida em">
            <CampoData value={catEmitidaEm} aoCompletar={gravar} />
          </CampoForm>
        </div>
      )}
    </Aviso>
  )
}
