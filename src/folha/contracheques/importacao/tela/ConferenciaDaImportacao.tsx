/*
 * Lets the user review an import before recording it: type and company choices, totals, warnings,
 * the two recording buttons and the table of rows. The rows and the plan come separately from
 * useImportacao and are joined here by row key, so the table can be shown while the comparison is
 * still missing. Choices go back through escolher, and recording goes through gravar.
 */
import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { dinheiro } from '../../papel/formatos'
import { type LinhaDaImportacao, resumoDaImportacao } from '../linhasDaImportacao'
import type { ItemDaImportacao } from '../planoDaImportacao'
import { TIPOS_DE_IMPORTACAO, type TipoDaImportacao } from '../tipos'
import type { ImportacaoEmCurso } from './useImportacao'

/**
 * The item is missing until the plan arrives, and stays missing for rows that were left out.
 */
type Linha = LinhaDaImportacao & { item?: ItemDaImportacao }

/**
 * The lugar field sets the table's initial order, with the rows left out at the top, where they
 * are noticed first.
 */
const SITUACOES = {
  fora: { rotulo: 'Fica de fora', tom: 'grave', lugar: 0 },
  aviso: { rotulo: 'Entra com aviso', tom: 'atencao', lugar: 1 },
  vai: { rotulo: 'Entra', tom: 'ok', lugar: 2 },
} as const

const ACOES = { novo: 'Novo', igual: 'Igual ao que já está', identificacao: 'Só a identificação', mudou: 'Mudou' }

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Colaborador',
    sortable: true,
    // Gives the table the plain name as the column's value, while render shows a dash when the
    // name is empty.
    accessor: ({ recibo }) => recibo.nome,
    render: ({ recibo, contracheque }) => (
      <ComApoio apoio={[comPontos(mesBr(recibo.competencia), contracheque?.empresa.nome)]}>
        {recibo.nome || '—'}
      </ComApoio>
    ),
  },
  {
    key: 'liquido',
    header: 'Líquido',
    align: 'right',
    // The previous amount appears only for 'mudou', an action that requires an earlier payslip
    // still in force, so there is an amount to show.
    render: ({ recibo, naoFecha, item }) => (
      <ComApoio apoio={[naoFecha && 'não fecha', item?.acao === 'mudou' && `era ${dinheiro(item.liquidoAntes)}`]}>
        {dinheiro(recibo.liquido)}
      </ComApoio>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    // Shows just the first reason for staying out, but all the warnings.
    render: ({ situacao, fora, avisos }) => (
      <ComApoio apoio={[fora[0], ...avisos]}>
        <Selo tom={SITUACOES[situacao].tom}>{SITUACOES[situacao].rotulo}</Selo>
      </ComApoio>
    ),
  },
  {
    key: 'acao',
    header: 'Comparado com o já importado',
    // The cell stays empty for rows without a plan item.
    render: ({ item }) =>
      item && (
        <ComApoio apoio={[`versão ${item.versao}`, item.perdeCiencia && 'a ciência será pedida de novo']}>
          {ACOES[item.acao]}
        </ComApoio>
      ),
  },
]

interface Props {
  importacao: ImportacaoEmCurso
  empresas: readonly Empresa[]
}

/**
 * The hint explaining the suggestion disappears once the user picks another type, as its reason
 * would no longer fit. The company field appears when at least one receipt lacks a CNPJ; leaving
 * it blank uses the company in each person's record.
 */
function Escolhas({ importacao: { tipo, sugestao, empresaId, linhas, escolher }, empresas }: Props) {
  return (
    <GradeDoFormulario>
      <CampoForm label="O que há no arquivo" hint={tipo === sugestao?.tipo && `Sugerido porque ${sugestao.porque}.`}>
        <Selecao
          value={tipo}
          ordenar={false}
          aoEscolher={tipo => escolher({ tipo: tipo as TipoDaImportacao })}
          opcoes={TIPOS_DE_IMPORTACAO}
        />
      </CampoForm>
      {linhas.some(({ recibo }) => !recibo.cnpj) && (
        <CampoForm label="Empresa" hint="O arquivo não traz o CNPJ.">
          <Selecao
            value={empresaId}
            ordenar={false}
            aoEscolher={empresaId => escolher({ empresaId })}
            vazio="A da ficha de cada pessoa"
            opcoes={empresas}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
  )
}

export function ConferenciaDaImportacao(props: Props) {
  const { linhas, plano, erroDoPlano, retirar, escolher, gravar, refazerOPlano } = props.importacao
  // Depends on the rows alone, so the totals are there before the plan is.
  const resumo = resumoDaImportacao(linhas)
  // Without a plan, new Map(undefined) gives an empty map and the rows simply get no item. The map
  // call makes a new array, so sort does not reorder the one held by the hook, and since sorting
  // is stable each group keeps the order of the file.
  const comOPlano = useMemo(() => {
    const porChave = new Map(plano?.itens.map(item => [item.chave, item]))
    return linhas
      .map((linha): Linha => ({ ...linha, item: porChave.get(linha.chave) }))
      .sort((a, b) => SITUACOES[a.situacao].lugar - SITUACOES[b.situacao].lugar)
  }, [linhas, plano])
  // Identification changes are added to the changed ones: 3 changed plus 2 with only
  // identification show as 5. With no plan the indicator has no supporting text.
  const comparacao =
    plano && `novos: ${plano.novos} · mudaram: ${plano.mudaram + plano.soIdentificacao} · iguais: ${plano.iguais}`
  // Both buttons stay disabled until there is a plan with at least one item, so a file whose rows
  // were all left out cannot be recorded; gravar receives true to publish as well. The withdrawal
  // option names at most 20 absent people, though its label counts them all: with 35 absent, 20
  // names appear beside a count of 35.
  return (
    <>
      <Escolhas {...props} />
      <Indicadores
        itens={[
          { rotulo: 'Entram', valor: resumo.vai + resumo.aviso, apoio: comparacao },
          { rotulo: 'Ficam de fora', valor: resumo.fora },
          { rotulo: 'Não fecham', valor: resumo.naoFecham, apoio: 'são gravados, mas não publicados' },
          { rotulo: 'Líquido dos que fecham', valor: dinheiro(resumo.liquido) },
        ]}
      />
      {!!erroDoPlano && (
        <ErroComTentar mensagem={mensagemDeErro(erroDoPlano, 'comparar com o já importado')} aoTentar={refazerOPlano} />
      )}
      {!!plano?.perdemCiencia && (
        <Aviso>
          {quantidadeComNome(plano.perdemCiencia, 'pessoa já deu', 'pessoas já deram')} ciência de valores que mudam
          neste arquivo. Ao publicar, a ciência será pedida de novo.
        </Aviso>
      )}
      {!!plano?.ausentes.length && (
        <LinhaDeMarcar
          checked={retirar}
          aoMudar={sim => escolher({ retirar: sim })}
          detalhe={comPontos(
            plano.ausentes
              .slice(0, 20)
              .map(({ nome }) => nome)
              .join(', '),
            plano.ausentesPublicados && `já publicados, e continuam no portal: ${plano.ausentesPublicados}`,
          )}
        >
          Retirar{' '}
          {quantidadeComNome(plano.ausentes.length, 'importado antes que não veio', 'importados antes que não vieram')}{' '}
          agora
        </LinhaDeMarcar>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <Botao variante="secundario" disabled={!plano?.itens.length} onClick={() => gravar(false)}>
          Só gravar
        </Botao>
        <Botao disabled={!plano?.itens.length} onClick={() => gravar(true)}>
          Gravar e publicar
        </Botao>
      </div>
      <DataTable columns={COLUNAS} data={comOPlano} getRowId={({ chave }) => chave} />
    </>
  )
}
