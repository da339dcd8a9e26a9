/*
 * Lets the user choose a company for invoices and expenses recorded without one. The records
 * arrive in `soltos`; loose invoices and expenses become uniform table rows, while contract
 * invoices turn into links, because their company is set on the contract. Marks are kept as row
 * keys, and the chosen rows are worked out again from them on each render. The main button checks
 * the form, sends the chosen rows to `informarEmpresa` and turns the returned refusals into either
 * a success text or an error.
 */
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import type { registrosSemEmpresa } from '@/data/empresa/escopo'
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { mesDaData } from '../plano/classificacao'
import { informarEmpresa, type LancamentoSolto } from './informarEmpresa'

type SemEmpresa = ReturnType<typeof registrosSemEmpresa<Fatura, Despesa>>
/**
 * The spread in `linhasDe` also carries the other fields of the record along, but the table and
 * the save rely on just these.
 */
type Linha = LancamentoSolto & { nome: string; mes: string; valorCentavos: number }

/**
 * Invoices and expenses can share an id, so the kind goes into the key: `fatura/solta` and
 * `despesa/solta` remain two separate marks.
 */
const chaveDe = ({ tipo, id }: Linha) => `${tipo}/${id}`

/**
 * `tipo`, `mes` and `nome` come after the spread so that they win over a field of the same name in
 * the record. The sort is descending by text, which puts the newest month first when months are
 * written year first: `2026-11` comes before `2026-07`.
 */
const linhasDe = ({ faturasAvulsas, despesas }: SemEmpresa): Linha[] =>
  [
    ...faturasAvulsas.map(fatura => ({
      ...fatura,
      tipo: 'fatura' as const,
      mes: competenciaDaFatura(fatura),
      nome: ['Fatura', fatura.numero, fatura.descricao && `· ${fatura.descricao}`].filter(Boolean).join(' '),
    })),
    ...despesas.map(despesa => ({
      ...despesa,
      tipo: 'despesa' as const,
      mes: mesDaData(despesa.dataCompetencia),
      nome: nomeDaDespesa(despesa),
    })),
  ].sort((a, b) => b.mes.localeCompare(a.mes))

/**
 * The Map keeps one entry per contract, so three invoices of one contract give one link. A later
 * invoice replaces an earlier one under the same key, so the description shown is that of the
 * last.
 */
function DosContratos({ faturas }: { faturas: readonly Fatura[] }) {
  if (!faturas.length) return null
  return (
    <Aviso gravidade="info">
      A fatura de um contrato é da empresa dele. Informe-a no contrato:
      {[...new Map(faturas.map(fatura => [fatura.contratoId, fatura]))].map(([contratoId, { descricao }]) => (
        <p key={contratoId}>
          <LinkDeRota to={`/app/contratos?contrato=${contratoId}`}>{descricao || 'Abrir o contrato'}</LinkDeRota>
        </p>
      ))}
    </Aviso>
  )
}

export function JanelaDosSemEmpresa({ soltos, aoFechar }: { soltos: SemEmpresa; aoFechar: () => void }) {
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  // The company selected in the session is just the starting value; changing it here leaves the
  // session's selection alone.
  const [empresaId, setEmpresaId] = useState(empresaSelecionada)
  const marcados = useMarcados()
  const linhas = linhasDe(soltos)
  // Marks are matched against the current rows, so a key whose row has left the list is neither
  // counted nor sent.
  const escolhidas = linhas.filter(linha => marcados.ids.has(chaveDe(linha)))

  // A field holds either its message or a falsy value, which means there is nothing to complain
  // about.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    marcados: !escolhidas.length && 'Marque os lançamentos que são desta empresa.',
    empresaId: !empresaId && 'Escolha a empresa.',
  }))

  // The returned text reports full success and a thrown error reports refusals, so `JanelaDeAcao`
  // can tell the two apart.
  async function informar() {
    if (cobrarErros()) return
    const recusas = await informarEmpresa(escolhidas, empresaId)
    // Relies on `informarEmpresa` answering with one text per refused record. With 3 chosen and 1
    // refused, `feitos` is 2 and the message starts "2 de 3 gravados."
    const feitos = escolhidas.length - recusas.length
    // Records that were accepted stay saved even though this throws. The message quotes the first
    // refusal and leaves the others out.
    if (recusas.length) throw new Error(`${feitos} de ${escolhidas.length} gravados. ${recusas[0]}`)
    return `Empresa informada em ${feitos} lançamento(s).`
  }

  const colunas: Coluna<Linha>[] = [
    {
      key: 'nome',
      header: 'Lançamento',
      render: linha => (
        <LinhaDeMarcar className="whitespace-normal" {...marcados.marca(chaveDe(linha))}>
          {linha.nome}
        </LinhaDeMarcar>
      ),
    },
    { key: 'tipo', header: 'Tipo', render: ({ tipo }) => (tipo === 'fatura' ? 'A receber' : 'A pagar') },
    { key: 'mes', header: 'Competência', render: ({ mes }) => mesBr(mes) || '—' },
    { key: 'valor', header: 'Valor', align: 'right', render: ({ valorCentavos }) => formatarCentavos(valorCentavos) },
  ]
  return (
    <JanelaDeAcao
      size="lg"
      title="Lançamentos sem empresa"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Informar a empresa', oQueSeFazia: 'a correção', fazer: informar }}
    >
      <p>O que é de um mês fechado não muda, e a conta em aberto que já foi aprovada volta para a aprovação.</p>
      <DosContratos faturas={soltos.faturasDeContrato} />
      {linhas.length > 0 && (
        <>
          <CampoForm label="Os marcados são de" required error={erros.empresaId}>
            <Selecao value={empresaId} aoEscolher={setEmpresaId} opcoes={empresasVisiveis} />
          </CampoForm>
          <GrupoForm label="Lançamentos" required error={erros.marcados}>
            <LinhaDeMarcar
              checked={escolhidas.length === linhas.length}
              aoMudar={todos => marcados.definir(todos ? linhas.map(chaveDe) : [])}
            >
              Marcar todos ({linhas.length})
            </LinhaDeMarcar>
            <DataTable columns={colunas} data={linhas} getRowId={chaveDe} pageSize={10} />
          </GrupoForm>
        </>
      )}
    </JanelaDeAcao>
  )
}
