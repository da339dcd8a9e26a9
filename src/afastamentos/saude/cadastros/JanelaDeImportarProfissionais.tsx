/*
 * Imports health professionals from a spreadsheet in two steps, a preview first and the write
 * after confirmation. lerArquivo turns the chosen file into rows or an error message,
 * separarImportacaoDeProfissionais sorts the rows against the existing register, and Previa shows
 * the outcome. Only the new ones go to importarProfissionais; those already registered stay as
 * they are.
 */
import { FileUp } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type ProfissionalDeSaude, rotuloDoProfissional } from './cadastroDeSaude'
import {
  lerPlanilhaDeProfissionais,
  type PlanilhaDeProfissionais,
  separarImportacaoDeProfissionais,
} from './planilhaDeProfissionais'
import { importarProfissionais } from './salvarCadastro'

/**
 * Limits what the preview draws, not what is processed: with 80 bad rows the summary says 80 and
 * the list shows the first 50.
 */
const ERROS_A_VISTA = 50
/**
 * Also a display limit. With 250 new professionals the preview lists 100, while the button says
 * 250 and imports them all.
 */
const NOVOS_A_VISTA = 100

/**
 * A failed read is turned into an empty result with an erro text, so the window shows it like an
 * error found in the content. The handler is the second argument of then, so it covers lerPlanilha
 * alone and not an exception thrown while interpreting the rows.
 */
const lerArquivo = (arquivo: File): Promise<PlanilhaDeProfissionais> =>
  lerPlanilha(arquivo).then(
    ({ linhas }) => lerPlanilhaDeProfissionais(linhas.map(celulas => celulas.map(String))),
    erro => ({ linhas: [], colunas: {}, erro: `Não consegui ler o arquivo: ${mensagemDeErro(erro)}` }),
  )

const Previa = ({
  novos,
  jaExistem,
  repetidosNaPlanilha,
  comErro,
}: ReturnType<typeof separarImportacaoDeProfissionais>) => (
  <>
    <Dito>
      <b>{novos.length}</b> novo(s) · <b>{jaExistem.length}</b> já cadastrado(s) (ficam como estão) ·{' '}
      <b>{repetidosNaPlanilha}</b> repetido(s) na planilha · <b>{comErro.length}</b> com erro
    </Dito>
    {comErro.length > 0 && (
      <ul aria-label="Linhas com erro — não serão importadas" className="rounded-md bg-amber-50 px-3 pt-1 pb-2">
        {comErro.slice(0, ERROS_A_VISTA).map(({ linha, erros }) => (
          <li key={linha}>
            <AvisoEmLinha>
              Linha {linha}: {erros.join(' ')}
            </AvisoEmLinha>
          </li>
        ))}
      </ul>
    )}
    <ul aria-label="Profissionais novos" className="divide-y divide-slate-100 empty:hidden">
      {novos.slice(0, NOVOS_A_VISTA).map(novo => (
        <li key={novo.id} className="py-1.5">
          {rotuloDoProfissional(novo)}
        </li>
      ))}
    </ul>
  </>
)

interface Props {
  profissionais: readonly ProfissionalDeSaude[]
  aoFechar: () => void
}

export function JanelaDeImportarProfissionais({ profissionais, aoFechar }: Props) {
  // Gives the visible button access to the file input: its click is forwarded to the input, which
  // opens the system's file picker.
  const seletor = useRef<HTMLInputElement>(null)
  // Stays undefined until a file is chosen, which hides the preview and keeps the first button
  // label. Choosing another file replaces the whole value, so an old error or old rows don't
  // linger.
  const [planilha, setPlanilha] = useState<PlanilhaDeProfissionais & { nome: string }>()
  const { gravar, gravando } = useGravacao()
  // Recomputed on each render from the current register, so if profissionais changes while the
  // window is open, the split changes with it. Before a file is chosen it works on an empty list.
  const separados = separarImportacaoDeProfissionais(planilha?.linhas ?? [], profissionais)
  const { novos } = separados
  // Closes the window only when gravar gives a truthy result; otherwise it stays open with the
  // preview in place for another attempt.
  const importar = async () => (await gravar(() => importarProfissionais(novos))) && aoFechar()

  return (
    <Janela
      open
      size="lg"
      title="Importar profissionais de saúde"
      aoFechar={aoFechar}
      sair="Fechar"
      principal={{
        rotulo: `Importar ${novos.length}`,
        fazendo: 'Gravando…',
        gravando,
        disabled: !novos.length,
        aoClicar: importar,
      }}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Planilha (.xlsx, .xls ou .csv) com o cabeçalho <b>Nome</b>, <b>Conselho</b> (CRM, CRO… ou 1, 2, 3 como no
          eSocial), <b>Número</b> e <b>UF</b> — Especialidade, RQE, CPF, Telefone e E-mail são opcionais. A lista de
          "Profissionais de saúde" do sistema anterior serve.
        </p>
        <div className="flex flex-wrap items-center gap-3">
          <SeletorDeArquivo
            ref={seletor}
            aria-label="Escolher a planilha"
            accept=".xlsx,.xls,.csv"
            aoEscolher={async ([arquivo]) => setPlanilha({ ...(await lerArquivo(arquivo)), nome: arquivo.name })}
          />
          <Botao
            variante="secundario"
            disabled={gravando}
            icone={<FileUp aria-hidden size={16} />}
            onClick={() => seletor.current?.click()}
          >
            {planilha ? 'Trocar a planilha' : 'Escolher a planilha'}
          </Botao>
          <span className="min-w-0 truncate">{planilha?.nome}</span>
        </div>
        {planilha && (planilha.erro ? <ErroComTentar mensagem={planilha.erro} /> : <Previa {...separados} />)}
      </div>
    </Janela>
  )
}
