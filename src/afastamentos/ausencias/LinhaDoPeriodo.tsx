/*
 * Draws one grouped absence as a list row: its dates, the payroll seal, the health details and the
 * actions open to the signed-in user. Data comes down through `periodo` and the lookups the parent
 * passes in, and deletion goes back up through `aoExcluir`. The attachment part keeps its own
 * small state and writes to the database itself. Health reading permission gates the attachment,
 * the delete button and editing in the CAT box.
 */
import { Paperclip, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { BotaoDoAnexo } from '@/data/arquivos/BotaoDoAnexo'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { diaBr } from '@/data/calendario/textos'
import { mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { type Ausencia, temFaixaDeHorario } from '@/escalas/jornada/ausenciasPorDia'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { exibicaoDoMedico } from '../atestado'
import type { SaudeDaAusencia } from '../tipos'
import type { AcidenteDeTrabalho } from './acidentesDeTrabalho'
import type { PeriodoDeAusencia } from './agruparAusencias'
import { enviarComprovante } from './gravarLancamento'
import { QuadroDaCat } from './QuadroDaCat'
import { SeloDaAusencia } from './SeloDaAusencia'
import { useLeSaude } from './saudeDaAusencia'

/**
 * `estado` is null at rest, 'enviando' during an upload and 'vendo' while the viewer is open. The
 * file picker shows only at rest with no url. During an upload the other branch renders instead,
 * so a second file cannot be chosen meanwhile.
 */
function Comprovante({ periodo, podeEditar }: { periodo: PeriodoDeAusencia; podeEditar: boolean }) {
  const { comprovanteUrl: url, itens } = periodo
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  const [estado, setEstado] = useState<'vendo' | 'enviando' | null>(null)

  async function anexar(arquivo: File) {
    setEstado('enviando')
    try {
      // The upload comes first because its result is the url to store. If it fails, no absence
      // record is touched. The same url is then written to all the records of the group, not just
      // the first.
      const comprovanteUrl = await enviarComprovante(itens[0]!.funcionarioId, arquivo)
      await mudarDiasDeAusencia(itens, { comprovanteUrl })
    } catch (erro) {
      notify(mensagemDeErro(erro, 'anexar o comprovante'), 'error')
    }
    // Reached after a failure too, since the catch only notifies. Without it the button would stay
    // in its sending state. The new url is not kept here: it has to arrive through `periodo`.
    setEstado(null)
  }

  if (!url && podeEditar && !estado)
    return (
      <>
        <SeletorDeArquivo ref={seletor} accept="application/pdf,image/*" aoEscolher={([arquivo]) => anexar(arquivo)} />
        <Botao variante="fantasma" icone={<Paperclip aria-hidden size={14} />} onClick={() => seletor.current?.click()}>
          Anexar
        </Botao>
      </>
    )
  return (
    <>
      <BotaoDoAnexo url={url} enviando={estado === 'enviando'} aoVer={() => setEstado('vendo')} />
      {estado === 'vendo' && <VisualizadorDeAnexo url={url} aoFechar={() => setEstado(null)} />}
    </>
  )
}

interface Props {
  periodo: PeriodoDeAusencia
  saude: SaudeDaAusencia | undefined
  jaAbonadaPor: Ausencia | undefined
  /** O que começa aqui. */
  acidente: AcidenteDeTrabalho | undefined
  /**
   * The row only signals the click; deleting is left to the parent.
   */
  aoExcluir: () => void
}

export function LinhaDoPeriodo({ periodo, saude, jaAbonadaPor, acidente, aoExcluir }: Props) {
  // Example: with `dias` 1, `de` 2026-03-02 and a first record whose `dataFim` is 2026-03-05, the
  // row shows the end date but no day count. With `dias` above 1 it shows `ate` and the count
  // instead.
  const { rotulo, de, ate, dias, avisoPrevio, observacao, itens } = periodo
  // The first record stands for the group in the time range, the seal, the same-illness note and
  // the origin check, so `itens` must not be empty.
  const primeiro = itens[0]!
  const { ator } = useAuth()
  const leSaude = useLeSaude()
  // An action needs both health reading and the permission itself. With no `ator` loaded the
  // answer is false.
  const pode = (acao: string) => leSaude && !!ator && atorPode(ator, acao)
  return (
    <li className="flex flex-col gap-2 py-2.5 text-sm text-slate-700">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <span className="font-medium text-slate-900">{rotulo}</span>
        <span className="tabular-nums">
          {diaBr(de) || '—'}
          {dias > 1 && ` → ${diaBr(ate)} · ${dias} dias`}
          {dias === 1 && primeiro.dataFim && primeiro.dataFim > de && ` → ${diaBr(primeiro.dataFim)}`}
          {temFaixaDeHorario(primeiro) && `, das ${primeiro.horaInicio} às ${primeiro.horaFim}`}
        </span>
        <SeloDaAusencia ausencia={primeiro} jaAbonadaPor={jaAbonadaPor} />
        {avisoPrevio && <span>avisou antes</span>}
        {saude?.medico && <span>{exibicaoDoMedico(saude.medico)}</span>}
        {saude?.cid && <span title="CID — só o Admin e o RH veem">CID {saude.cid}</span>}
        {typeof primeiro.mesmaDoenca === 'boolean' && (
          <span>{primeiro.mesmaDoenca ? 'mesma doença do anterior' : 'outra doença'}</span>
        )}
        {observacao && <span className="min-w-0 break-words text-slate-600">{observacao}</span>}
        <span className="ml-auto flex items-center gap-1">
          {leSaude && <Comprovante periodo={periodo} podeEditar={pode('editar')} />}
          {/* A falta da agenda se desfaz lá, junto com o turno recusado. */}
          {pode('excluir') && primeiro.origem !== 'agenda' && (
            <BotaoIcone title={`Excluir a ausência de ${diaBr(de)}`} onClick={aoExcluir}>
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </span>
      </div>
      {acidente && <QuadroDaCat acidente={acidente} podeEditar={pode('editar')} />}
    </li>
  )
}
