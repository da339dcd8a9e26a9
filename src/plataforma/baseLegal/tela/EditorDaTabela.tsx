/*
 * Turns the table in force into a grid of fields, one per leaf, so that a new table is typed as
 * changes over a copy. No state lives here: edited texts and the row count come from the parent,
 * and each change goes back through mudar as a partial update. A leaf without an edited text shows
 * the one from the copied table.
 */
import { CampoDoValor } from '@/contador/valores/CampoDoValor'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  chaveDoCaminho,
  comFaixas,
  type FolhaDaTabela,
  folhasDaTabela,
  lerValorDaTabela,
  quantasFaixas,
  rotuloDoCaminho,
  textoDaFolha,
  textosNasFaixas,
} from '../tabelaDigitada'

interface Props {
  base: LinhaDeCalculo | null
  hoje: string
  textos: Readonly<Record<string, string>>
  /**
   * Null until a button changes the number of rows; until then the count is taken from the copied
   * table.
   */
  faixas: number | null
  mudar: (campos: { textosDaTabela?: Record<string, string>; faixas?: number }) => void
}

/** As faixas ficam uma por linha, como na norma. */
const linhaDaFolha = ({ caminho }: FolhaDaTabela): string =>
  String(caminho.find(parte => typeof parte === 'number') ?? '')

interface PropsDaFolha {
  folha: FolhaDaTabela
  texto: string
  mudar: (texto: string) => void
}

function CampoDaFolha({ folha: { caminho, valor }, texto, mudar }: PropsDaFolha) {
  // Parsed again on each render just to show the error; what goes up to the parent is the raw
  // text, so a half-typed number is not lost.
  const lido = lerValorDaTabela(caminho, valor, texto)
  return (
    <CampoForm label={rotuloDoCaminho(caminho)} error={'erro' in lido && lido.erro}>
      <CampoDoValor
        id={`base-tabela-${caminho.join('-')}`}
        unidade={typeof valor === 'boolean' ? 'booleano' : typeof valor === 'number' ? 'quantidade' : 'texto'}
        texto={texto}
        mudar={mudar}
      />
    </CampoForm>
  )
}

export function EditorDaTabela({ base, hoje, textos, faixas, mudar }: Props) {
  const quantas = faixas ?? quantasFaixas(base?.valor)
  const folhas = folhasDaTabela(comFaixas(base?.valor, quantas))
  // An empty path on the first leaf means the value is itself a single leaf, with no cells to lay
  // out. The length test comes first, which is what makes the folhas[0]! after it hold.
  if (!base || !folhas.length || !folhas[0]!.caminho.length)
    return (
      <NotaDoFormulario tom="atencao">
        Não há tabela vigente desta informação para copiar — publique a primeira pela carga da Base.
      </NotaDoFormulario>
    )
  const { inicio, fim } = base.vigencia
  // The first phrase that applies wins: a table starting tomorrow gives the first, one that ended
  // yesterday the second, and one without either case falls to the last.
  const deOnde =
    (inicio && inicio > hoje && `Copiada da tabela já publicada para ${diaBr(inicio)}`) ||
    (fim && fim < hoje && `Copiada da última tabela, que valeu até ${diaBr(fim)}`) ||
    'Copiada da tabela que vale hoje'
  // Count and texts go up in one call, so the parent does not hold texts made for another number
  // of rows. From 4 rows, adding one calls textosNasFaixas(textos, 4, 5). The buttons keep the
  // count between 1 and 12.
  const mudarFaixas = (novas: number) =>
    mudar({ faixas: novas, textosDaTabela: textosNasFaixas(textos, quantas, novas) })
  return (
    <div className="flex flex-col gap-3">
      <NotaDoFormulario>{deOnde} — mude só o que a norma nova muda.</NotaDoFormulario>
      {[...agruparPor(folhas, linhaDaFolha)].map(([linha, daLinha]) => (
        <GradeDoFormulario key={linha} minimo="11rem">
          {daLinha.map(folha => (
            <CampoDaFolha
              key={chaveDoCaminho(folha.caminho)}
              folha={folha}
              texto={textos[chaveDoCaminho(folha.caminho)] ?? textoDaFolha(folha)}
              mudar={novo => mudar({ textosDaTabela: { ...textos, [chaveDoCaminho(folha.caminho)]: novo } })}
            />
          ))}
        </GradeDoFormulario>
      ))}
      {quantas > 0 && (
        <div className="flex flex-wrap gap-2">
          <Botao variante="escritorio" disabled={quantas >= 12} onClick={() => mudarFaixas(quantas + 1)}>
            Mais uma faixa
          </Botao>
          <Botao variante="escritorio" disabled={quantas <= 1} onClick={() => mudarFaixas(quantas - 1)}>
            Menos uma faixa
          </Botao>
        </div>
      )}
    </div>
  )
}
