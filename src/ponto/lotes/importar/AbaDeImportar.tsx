/*
 * Imports clock punches from a file: reads it, checks it against what the system has, shows the
 * outcome and sends the new punches once a reason is given. The file and the period drive the
 * check run by `useConferencia`, and its preview feeds both the lists and the import button. The
 * `gravacao` received supplies the rights, the busy state and the function that wraps the write.
 * After a successful import the file and the reason are cleared, ready for the next one.
 */
import { FileUp } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import type { Periodo } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import type { Andamento } from '@/data/trabalho/emFatias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { LeituraDeBatidas } from '../../afd/leituraDeBatidas'
import { CamposDeDatas, MotivoEBotao } from '../campos'
import { gravarBatidasImportadas } from '../gravarLote'
import { conferirPeriodoDoLote } from '../periodoDoLote'
import { emBatidas, emPessoas } from '../resumoDoLote'
import { Conferencia, type Conferir, useConferencia } from '../useConferencia'
import type { PropsDaAba } from '../useGravacaoEmLote'
import { conferirImportacao, type PreviaDaImportacao } from './conferirImportacao'
import { LinhaDaImportacao, LinhasRecusadas, QuemFicaComAsHorasDeAntes, QuemNaoSeAchou } from './ListasDaImportacao'
import { lerArquivoDeBatidas } from './lerArquivoDeBatidas'
import { periodoDoArquivo } from './previaDaImportacao'

interface ArquivoEmMaos {
  nome: string
  tamanho: number
  sha256: string
  lido: LeituraDeBatidas
}

/**
 * Serves both as the heading on the page and as the `filtro` stored with the batch. An AFD with
 * layout 671 gives “AFD (Portaria 671) · name”; without a layout the brackets disappear.
 */
const descrever = ({ nome, lido: { origem, leiaute } }: ArquivoEmMaos): string =>
  `${origem === 'afd' ? 'AFD' : 'Planilha'}${leiaute ? ` (Portaria ${leiaute})` : ''} · ${nome}`

export function AbaDeImportar({ cadastro, gravacao }: PropsDaAba) {
  const { direitos, ocupado, gravar } = gravacao
  const notify = useToast()
  // The visible button opens the file picker by clicking this input.
  const seletor = useRef<HTMLInputElement>(null)
  const [lendo, setLendo] = useState(false)
  const [arquivo, setArquivo] = useState<ArquivoEmMaos | null>(null)
  const [periodo, setPeriodo] = useState<Periodo>({ de: '', ate: '' })
  const [motivo, setMotivo] = useState('')
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  // Null also for a file from which no punch was read. The date fields and the check then stay
  // away, but the refused lines still appear, because they are read from `arquivo`.
  const lido = arquivo?.lido.batidas.length ? arquivo.lido : null
  const problema = lido && conferirPeriodoDoLote(periodo.de, periodo.ate)
  // The memo keeps the same function until the file, the problem, the records or the period
  // change, so typing the reason does not make a new one. With no punches, or with a problem in
  // the dates, it is null and there is nothing to check.
  const conferencia = useConferencia(
    useMemo(
      (): Conferir<PreviaDaImportacao> | null =>
        lido && !problema ? passos => conferirImportacao(lido, cadastro, periodo, passos) : null,
      [lido, problema, cadastro, periodo],
    ),
  )
  const previa = conferencia.resultado
  // People with nothing to import stay in the list on the page, which uses `previa.pessoas`, but
  // are neither sent nor counted here.
  const pessoas = previa?.pessoas.filter(({ batidas }) => batidas) ?? []

  async function ler([escolhido]: [File, ...File[]]) {
    // The previous file goes before the new one is read. If the reading fails, no earlier preview
    // is left on the page to be imported by mistake.
    setArquivo(null)
    setLendo(true)
    try {
      const leitura = await lerArquivoDeBatidas(escolhido)
      setArquivo({ ...leitura, nome: escolhido.name, tamanho: escolhido.size })
      // The period starts as that of the file and can then be changed in the date fields, which
      // brings a new check.
      setPeriodo(periodoDoArquivo(leitura.lido))
    } catch (erro) {
      notify(`Não consegui ler o arquivo (${motivoDoErro(erro)}).`, 'error')
    } finally {
      setLendo(false)
    }
  }

  // Takes the file and the preview as arguments, so both are known to exist; the period, the
  // reason and the people come from the render in which the button was clicked. The text returned
  // is the success message.
  async function importar(emMaos: ArquivoEmMaos, { batidas, acertos }: PreviaDaImportacao): Promise<string> {
    const { nome, tamanho, sha256 } = emMaos
    const { origem, leiaute, empregador } = emMaos.lido
    // The new punches and those that just change type travel in one list, the latter marked with
    // `acerta`. `previstos` counts the new ones alone: 120 new and 3 to correct send 123 punches
    // with 120 expected.
    const pedido = {
      inicio: periodo.de,
      fim: periodo.ate,
      motivo,
      pessoas,
      batidas: [...batidas, ...acertos.map(batida => ({ ...batida, acerta: true as const }))],
      filtro: descrever(emMaos),
      previstos: batidas.length,
      arquivo: { nome: nome.slice(0, 120), tamanho, sha256, origem, leiaute, empregador },
    }
    // The cleanup runs on failure too: earlier slices may already be written, so the check has to
    // be made again against what the system now holds. The lines after it are reached on success
    // alone, and a failed import keeps the file and the reason for another try.
    const { gravados } = await gravarBatidasImportadas(pedido, setAndamento).finally(() => {
      setAndamento(null)
      conferencia.refazer()
    })
    setArquivo(null)
    setMotivo('')
    return `${pluralizar(gravados, 'batida importada', 'batidas importadas')} para ${emPessoas(pessoas.length)}.`
  }

  // A problem with the dates takes the place of the check's own status. The button needs the right
  // to write, someone with punches to import, no other work in progress and a reason that is not
  // just spaces.
  return (
    <>
      <SecaoDaPagina className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center justify-between gap-3">
          <div className="min-w-0 flex-1 basis-64 text-sm text-slate-600">
            <h2 className="font-semibold break-words text-slate-900">
              {arquivo ? descrever(arquivo) : 'O arquivo do sistema antigo'}
            </h2>
            {arquivo
              ? pluralizar(arquivo.lido.batidas.length, 'batida lida', 'batidas lidas')
              : 'Um AFD (Portaria 1510 ou 671), ou uma planilha xlsx, xls ou CSV com as colunas Data, CPF (ou PIS ou Matrícula) e os horários (Entrada, Saída…).'}
          </div>
          <SeletorDeArquivo ref={seletor} aria-label="Arquivo de batidas" aoEscolher={ler} />
          <Botao
            variante={arquivo ? 'secundario' : 'primario'}
            icone={<FileUp aria-hidden size={16} />}
            disabled={lendo || ocupado}
            onClick={() => seletor.current?.click()}
          >
            {lendo ? 'Lendo…' : 'Escolher arquivo'}
          </Botao>
        </div>
        {lido && (
          <div className="grid max-w-md grid-cols-2 gap-3" data-sem-aviso>
            <CamposDeDatas periodo={periodo} mudar={setPeriodo} />
          </div>
        )}
      </SecaoDaPagina>
      <BarraDeAndamento rotulo="Importando as batidas: deixe esta página aberta" andamento={andamento} />
      {arquivo && <LinhasRecusadas recusadas={arquivo.lido.recusadas} />}
      {problema ? <Aviso papel="status">{problema}</Aviso> : <Conferencia {...conferencia} />}
      {previa && <QuemNaoSeAchou semDono={previa.semDono} />}
      {previa && <QuemFicaComAsHorasDeAntes pessoas={previa.pessoas} />}
      {arquivo && previa && (
        <SecaoDaPagina className="flex flex-col gap-3">
          <h2 className="text-sm font-semibold text-slate-900">
            A importar: {emBatidas(previa.batidas.length)} de {emPessoas(pessoas.length)}
          </h2>
          <MotivoEBotao motivo={motivo} mudar={setMotivo} exemplo="Ex.: batidas do relógio antigo da portaria">
            <Botao
              disabled={!direitos.gravar || !pessoas.length || ocupado || !motivo.trim()}
              onClick={() => gravar(() => importar(arquivo, previa))}
            >
              Importar batidas
            </Botao>
          </MotivoEBotao>
          <ListaLonga itens={previa.pessoas} idDe={({ funcionarioId }) => funcionarioId} alturaDoItem={38}>
            {pessoa => <LinhaDaImportacao {...pessoa} />}
          </ListaLonga>
        </SecaoDaPagina>
      )}
    </>
  )
}
