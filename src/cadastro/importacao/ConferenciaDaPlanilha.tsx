/*
 * Shows what a chosen spreadsheet would do to the employee records and starts the import once the
 * questions are answered. The column choices live in the parent: a change goes up as a whole new
 * list, and the forecast is worked out again from the spreadsheet that comes back down. The
 * default company, the wish to update existing records and the starting day of differing contracts
 * are kept here. They feed the forecast, the warnings and finally the request handed to the
 * import. The forecast waits until the stored records are loaded, because it compares against
 * them.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { useCallback, useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { conferirDataDaMudanca } from '../contrato/registrarMudanca'
import { podeMexerNasEmpresas } from '../empresas/direitos'
import { empresasAtivas } from '../empresas/empresasAtivas'
import { type CampoDaColuna, ColunasDaPlanilha } from './ColunasDaPlanilha'
import { conferirColunas, contarContratosDiferentes, preverImportacao } from './conferirColunas'
import { comecarImportacao } from './importacaoAtual'
import { type CadastroParaImportar, cadastroIncompleto, precisaDeEmpresa } from './importarPessoas'
import type { PlanilhaDePessoas } from './lerPlanilha'

export interface PlanilhaEscolhida {
  arquivo: string
  planilha: PlanilhaDePessoas
}

/**
 * Stands in the select for a company that does not exist yet. It must not leave as an id, so the
 * import swaps it for an empty id and the typed name.
 */
const EMPRESA_NOVA = 'nova'

interface PropsDaLista {
  novos: readonly string[] | undefined
  /**
   * Singular and plural wording, spread into the counting function after the number.
   */
  vaoNascer: [um: string, muitos: string]
  onde: string
}

/** Um nome escrito de outro modo faria um segundo do que já existe. */
function ListaQueCresce({ novos, vaoNascer, onde }: PropsDaLista) {
  // Covers both the forecast that is not ready, when the list is undefined, and the one that
  // brings nothing new.
  if (!novos?.length) return null
  return (
    <Aviso>
      {quantidadeComNome(novos.length, ...vaoNascer)}: {novos.join(', ')}.{' '}
      {novos.length === 1
        ? 'Se já existe com outro nome, escreva-o na planilha como está'
        : 'Se já existem com outro nome, escreva-os na planilha como estão'}{' '}
      em {onde}.
    </Aviso>
  )
}

interface Props {
  escolhida: PlanilhaEscolhida
  cadastro: CadastroParaImportar
  /**
   * Receives the full list of columns, not just the one that changed.
   */
  aoTrocarColunas: (colunas: PlanilhaDePessoas['colunas']) => void
  aoDescartar: () => void
}

/** O que a planilha traz e o que vai acontecer com ela, antes de gravar. */
export function ConferenciaDaPlanilha({ escolhida, cadastro, aoTrocarColunas, aoDescartar }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const { empresaDoQueComeca } = useEmpresa()
  const { arquivo, planilha } = escolhida
  const { colunas, linhas } = planilha
  // Only the select and the default use this narrower list; the forecast and the import get all
  // the companies, so that a name in the spreadsheet is compared with every one of them.
  const empresas = empresasAtivas(cadastro.empresas.data)
  const podeCriarEmpresa = podeMexerNasEmpresas(ator, 'inserir')
  const podeMudarBanco = ator !== null && atorPode(ator, 'fichaBanco')
  const podeAtualizar = ator !== null && atorPode(ator, 'editar')

  const [empresaPedida, setEmpresa] = useState('')
  const [nomeDaNova, setNomeDaNova] = useState('')
  const [atualizar, setAtualizar] = useState(false)
  // The person's pick wins, then the company suggested by the session, then the first active one.
  // With none of these, someone allowed to create companies starts on "nova", which opens the name
  // field at once; anyone else gets an empty value. As the default is computed on each render and
  // not stored, it follows companies that finish loading later.
  const empresa = empresaPedida || empresaDoQueComeca || empresas[0]?.id || (podeCriarEmpresa ? EMPRESA_NOVA : '')

  const carregando = cadastroIncompleto(cadastro)
  // A null or undefined result means the columns can be imported. Any text here takes the place of
  // the totals in the footer and disables the button.
  const impedimento = conferirColunas(colunas)
  const pedeEmpresa = useMemo(() => precisaDeEmpresa(planilha), [planilha])
  const listas = cadastro.parametros.config
  const { cargos } = listas
  // Null while the records load, so the footer says it is loading instead of counting everyone as
  // new. The dependencies are the pieces that are read, not the whole "cadastro", so a new wrapper
  // around the same data does not repeat the work.
  const previa = useMemo(
    () =>
      carregando
        ? null
        : preverImportacao(
            planilha,
            { fichas: cadastro.fichas.data, empresas: cadastro.empresas.data, listas },
            atualizar,
          ),
    [carregando, planilha, cadastro.fichas.data, cadastro.empresas.data, listas, atualizar],
  )
  // Zero while updating is off, since existing contracts are then not touched. That zero also
  // hides the question about the day, lifts its error and sends null in its place.
  const diferentes = useMemo(
    () => (carregando || !atualizar ? 0 : contarContratosDiferentes(planilha, cadastro.fichas.data, cargos)),
    [carregando, atualizar, planilha, cadastro.fichas.data, cargos],
  )
  // Null means not answered yet, SEMPRE means a correction of what was stored, and otherwise it
  // holds the day from which the values count.
  const [desde, setDesde] = useState<RespostaDesdeQuando>(null)
  // The day is demanded only when some contract differs. The missing answer is tested first, which
  // is why the date check can treat "desde" as filled in. SEMPRE skips that check because it is
  // not a day. The empty object stands where one person's contract would go, as a single answer
  // serves everybody in the spreadsheet.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    desde:
      diferentes > 0 &&
      (erroDoDesdeQuando(desde) ||
        (desde !== SEMPRE && conferirDataDaMudanca({}, { aPartirDe: desde!, hoje: hoje() }))),
  }))
  // One bank column is enough for the notice about accounts that will stay as they are.
  const trazBanco = colunas.some(({ campo }) => campo === 'banco' || campo === 'agencia' || campo === 'conta')

  // Finds the column by its own "indice" and copies only that one. The others keep their identity,
  // so their rows do not check their cells again: changing column 2 of 10 rescans one column.
  const trocar = useCallback(
    (indice: number, campo: CampoDaColuna) =>
      aoTrocarColunas(colunas.map(coluna => (coluna.indice === indice ? { ...coluna, campo } : coluna))),
    [colunas, aoTrocarColunas],
  )
  // When there are errors, "cobrarErros" returns true and the import does not start. The right to
  // update is joined in again here, so the request never asks for updates on behalf of someone
  // without it. The day goes along only if contracts differ, which drops an answer left over from
  // before the box was unticked.
  const importar = () =>
    cobrarErros() ||
    comecarImportacao(
      {
        planilha,
        cadastro,
        empresaPadrao: empresa === EMPRESA_NOVA ? { id: '', nome: nomeDaNova.trim() } : { id: empresa, nome: '' },
        atualizar: atualizar && podeAtualizar,
        desde: diferentes ? desde : null,
        podeMudarBanco,
      },
      arquivo,
      notify,
    )

  // The button stays disabled while the records load, while a column problem stands, when there
  // are no rows, and while a new company is needed but its name is blank or only spaces. An
  // unanswered starting day does not disable it: the click is what brings up that error. The
  // company fields appear only if some row needs a default.
  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <CabecalhoDoCartao
        apoio={`${quantidadeComNome(linhas.length, 'linha', 'linhas')}${planilha.abas.length > 1 ? ` na aba ${planilha.nomeAba} (a primeira de ${planilha.abas.length}; as outras não entram)` : ''}`}
        acoes={
          <Botao variante="escritorio" onClick={aoDescartar}>
            Escolher outra
          </Botao>
        }
      >
        {arquivo}
      </CabecalhoDoCartao>

      <div className="-mx-4 -mt-4 border-b border-slate-200 sm:-mx-5">
        <ColunasDaPlanilha colunas={colunas} linhas={linhas} aoTrocar={trocar} />
      </div>

      {pedeEmpresa && (
        <div className="grid gap-4 sm:grid-cols-2 lg:max-w-3xl">
          <CampoForm label="Empresa" required hint="De quem a planilha não diz a sua.">
            <Selecao value={empresa} aoEscolher={setEmpresa} opcoes={empresas}>
              {podeCriarEmpresa && <option value={EMPRESA_NOVA}>Criar uma empresa…</option>}
            </Selecao>
          </CampoForm>
          {empresa === EMPRESA_NOVA && (
            <CampoForm label="Nome da empresa nova" required hint="O CNPJ se completa depois, em Empresas do Grupo.">
              <CampoTexto value={nomeDaNova} aoMudar={setNomeDaNova} />
            </CampoForm>
          )}
        </div>
      )}

      {podeAtualizar && (
        <label className="flex cursor-pointer items-start gap-2.5 text-sm">
          <input
            type="checkbox"
            checked={atualizar}
            onChange={({ target }) => setAtualizar(target.checked)}
            className="mt-0.5 size-4 accent-marca-600"
          />
          <span>
            <span className="font-medium text-slate-900">Atualizar quem já está no cadastro</span>
            <span className="block text-slate-600">
              Só com o que a planilha diz: células vazias não apagam nada, e ninguém que saiu volta a ficar ativo.
            </span>
          </span>
        </label>
      )}
      {diferentes > 0 && (
        <div className="flex flex-col gap-3 rounded-lg border border-amber-300 bg-amber-50 p-4 lg:max-w-3xl">
          <p className="text-sm text-slate-900">
            <span className="font-medium">Salários e cargos diferentes: é correção, ou valem a partir de que dia?</span>{' '}
            São de {quantidadeComNome(diferentes, 'pessoa', 'pessoas')}.
          </p>
          <DesdeQuando valor={desde} aoMudar={setDesde} valia="o que está em cada ficha" error={erros.desde} />
        </div>
      )}
      {atualizar && trazBanco && !podeMudarBanco && (
        <Aviso gravidade="info">A conta bancária de quem já tem ficha não muda: seu acesso não permite.</Aviso>
      )}
      {!!previa?.empresasNovas.length && (
        <Aviso>
          {podeCriarEmpresa
            ? `${quantidadeComNome(previa.empresasNovas.length, 'empresa nova vai ser criada', 'empresas novas vão ser criadas')}: `
            : 'O seu acesso não cria empresas, e quem é destas não entra: '}
          {emLista(previa.empresasNovas)}. Se já existe com outro nome, escreva-o na planilha como está em Empresas do
          Grupo.
        </Aviso>
      )}
      <ListaQueCresce
        novos={previa?.cargosNovos}
        vaoNascer={['cargo novo vai ser criado', 'cargos novos vão ser criados']}
        onde="Cargos e Salários"
      />
      <ListaQueCresce
        novos={previa?.setoresNovos}
        vaoNascer={['setor novo vai ser criado', 'setores novos vão ser criados']}
        onde="Setores e postos"
      />
      {!!previa?.semCpf && (
        <Aviso>
          {quantidadeComNome(previa.semCpf, 'pessoa está', 'pessoas estão')} sem CPF. Sem ele não dá para saber quem já
          está no cadastro: cada vez que a planilha for importada, entra uma ficha nova de cada uma.
        </Aviso>
      )}

      <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2 border-t border-slate-200 pt-4">
        <p role="status" className="min-w-0 flex-1 basis-60 text-sm text-slate-700 tabular-nums">
          {impedimento ??
            (previa
              ? `${quantidadeComNome(previa.novas, 'ficha nova', 'fichas novas')} · ${previa.noCadastro.toLocaleString('pt-BR')} já no cadastro`
              : 'Carregando o cadastro…')}
        </p>
        <Botao
          disabled={
            carregando ||
            !!impedimento ||
            linhas.length === 0 ||
            (pedeEmpresa && empresa === EMPRESA_NOVA && !nomeDaNova.trim())
          }
          onClick={importar}
        >
          Importar {quantidadeComNome(linhas.length, 'linha', 'linhas')}
        </Botao>
      </div>
    </SecaoDaPagina>
  )
}
