/*
 * Edits the posts of the proposal, the rows of role, quantity and schedule from which the price is
 * worked out. A repeatable list holds one group of fields per post; a change in a group goes
 * through the list, which hands the whole new set of rows to mudar. The catalogue of roles is
 * reduced to usable names before it reaches the rows. Starting from a ready-made model and going
 * to compare schedules are left to callbacks from the parent.
 */
import type { Cargo } from '@/cadastro/tipos'
import { pluralizar } from '@/data/texto/basico'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { JORNADAS_COM_DIAS } from '../../precos/diasDaEscala'
import { turnoPorExtenso } from '../../precos/horas'
import type { ItemDaProposta } from '../../precos/tipos'
import { MODELOS_DE_PROPOSTA, type ModeloDeProposta } from '../modelosDeProposta'
import { novoPosto } from '../novaProposta'
import type { FormularioDaProposta } from '../salvarProposta'
import { numeroInteiro, type PropsDaSecao } from './SecaoDoCliente'

/**
 * How quantidade is to be read: posts to be covered, or people counted directly. A row without
 * modo is shown as 'posto'.
 */
const CONTAGENS = { posto: 'Postos cobertos', pessoas: 'Pessoas' } as const
const ARMAMENTOS = { desarmado: 'Desarmado', 'nao-letal': 'Arma não letal', armado: 'Armado' } as const
/**
 * Object keys are strings at run time even when written as numbers, so the choice goes through
 * Number before it is stored: '20' becomes 20.
 */
const INSALUBRIDADES = { 10: '10%', 20: '20%', 40: '40%' }
/**
 * Only the schedule names are needed for the options; the days that go with them stay in the
 * source table.
 */
const JORNADAS = JORNADAS_COM_DIAS.map(({ jornada }) => jornada)

/**
 * Taken from the form's own list, so the row type follows any change made to FormularioDaProposta.
 */
type Posto = FormularioDaProposta['itens'][number]

interface PropsDoPosto {
  posto: Posto
  mudar: (mudanca: Partial<ItemDaProposta>) => void
  /**
   * Names already filtered by SecaoDosPostos, not the full role records.
   */
  cargos: readonly string[]
}

/**
 * Names a row in the list. With a cargo, the title joins it to the quantity in people when modo is
 * 'pessoas', and in posts otherwise, a missing modo included. Without one it falls back to the
 * position: 3 gives 'Posto 3'.
 */
const tituloDoPosto = ({ cargo, quantidade, modo }: Posto, posicao: number): string =>
  cargo
    ? `${cargo} · ${modo === 'pessoas' ? pluralizar(quantidade, 'pessoa', 'pessoas') : pluralizar(quantidade, 'posto', 'postos')}`
    : `Posto ${posicao}`

/**
 * Role and schedule options include the row's current value, so one that has left the catalogue
 * still shows: ['Vigia'] with a row on 'Porteiro' offers both. The Set removes the repeat when it
 * is already listed, and filter(Boolean) drops an empty value. Changing either hour sends turno in
 * the same change, worked out from the new hour and the other stored one, so the written shift
 * does not lag behind. The tick boxes for cover and for running every day depend on modo and on a
 * weekly schedule; hiding them does not reset their values.
 */
const CamposDoPosto = ({ posto, mudar, cargos }: PropsDoPosto) => (
  <>
    <CampoForm label="Função" className="sm:col-span-2">
      <Selecao
        vazio="Escolha a função"
        opcoes={[...new Set([...cargos, posto.cargo])].filter(Boolean)}
        value={posto.cargo}
        aoEscolher={cargo => mudar({ cargo })}
      />
    </CampoForm>
    <CampoForm
      label="Conta-se em"
      ajuda="Por posto, a escala diz quantas pessoas ele pede, com férias e faltas cobertas. Por pessoas, vale o número que se escreve."
    >
      <Selecao opcoes={CONTAGENS} value={posto.modo ?? 'posto'} aoEscolher={modo => mudar({ modo })} />
    </CampoForm>
    <CampoForm label="Quantidade">
      <CampoTexto
        type="number"
        min={1}
        value={posto.quantidade || ''}
        aoMudar={quantidade => mudar({ quantidade: numeroInteiro(quantidade) })}
      />
    </CampoForm>
    <CampoForm label="Escala">
      <Selecao
        opcoes={[...new Set([...JORNADAS, posto.jornada])].filter(Boolean)}
        value={posto.jornada}
        aoEscolher={jornada => mudar({ jornada })}
      />
    </CampoForm>
    <CampoForm label="Começa às">
      <CampoHora
        value={posto.horaInicio ?? ''}
        aoMudar={horaInicio => mudar({ horaInicio, turno: turnoPorExtenso(horaInicio, posto.horaFim) })}
      />
    </CampoForm>
    <CampoForm label="Termina às">
      <CampoHora
        value={posto.horaFim ?? ''}
        aoMudar={horaFim => mudar({ horaFim, turno: turnoPorExtenso(posto.horaInicio, horaFim) })}
      />
    </CampoForm>
    <CampoForm label="Município">
      <CampoTexto value={posto.municipio ?? ''} aoMudar={municipio => mudar({ municipio })} />
    </CampoForm>
    {posto.modo === 'pessoas' && (
      <LinhaDeMarcar
        className={CAMPO_INTEIRO}
        checked={!!posto.coberturaNasPessoas}
        aoMudar={coberturaNasPessoas => mudar({ coberturaNasPessoas })}
      >
        As pessoas já incluem quem cobre férias e faltas
      </LinhaDeMarcar>
    )}
    {familiaDaEscala(posto.jornada).familia === 'semanal' && (
      <LinhaDeMarcar
        className={CAMPO_INTEIRO}
        checked={!!posto.todosOsDias}
        aoMudar={todosOsDias => mudar({ todosOsDias })}
      >
        O posto funciona todos os dias, também nas folgas desta escala
      </LinhaDeMarcar>
    )}
    <details className={CAMPO_INTEIRO}>
      <summary className="alvo cursor-pointer text-sm font-medium text-marca-700">Adicionais, armamento e vale</summary>
      <GradeDoFormulario minimo={LARGURA_ESTREITA} className="mt-3">
        <LinhaDeMarcar
          className={CAMPO_INTEIRO}
          checked={!!posto.periculosidade}
          aoMudar={periculosidade => mudar({ periculosidade })}
        >
          Periculosidade
        </LinhaDeMarcar>
        <CampoForm label="Insalubridade">
          <Selecao
            vazio="Não tem"
            opcoes={INSALUBRIDADES}
            value={posto.insalubridadePct}
            aoEscolher={pct => mudar({ insalubridadePct: Number(pct) })}
          />
        </CampoForm>
        <CampoForm label="Armamento">
          <Selecao
            opcoes={ARMAMENTOS}
            value={posto.armamento ?? 'desarmado'}
            aoEscolher={armamento => mudar({ armamento })}
          />
        </CampoForm>
        <CampoForm label="Vale-transporte por dia" hint="Vazio, vale o dos parâmetros.">
          <CampoDinheiro valueCents={posto.vtDiaCentavos} aoMudar={vtDiaCentavos => mudar({ vtDiaCentavos })} />
        </CampoForm>
        <CampoForm label="Horas extras por mês" hint="De cada pessoa.">
          <CampoTexto
            type="number"
            min={0}
            value={posto.horasExtrasMes || ''}
            aoMudar={horas => mudar({ horasExtrasMes: numeroInteiro(horas) })}
          />
        </CampoForm>
      </GradeDoFormulario>
    </details>
  </>
)

interface Props extends PropsDaSecao {
  /**
   * Full records, inactive ones included; the component does the filtering.
   */
  cargos: readonly Cargo[]
  /**
   * Receives the whole model. What it does to the rows already in the form is decided by the
   * parent.
   */
  aplicarModelo: (modelo: ModeloDeProposta) => void
  /** Guarda a proposta e vai ao comparador, que a traz de volta com os postos. */
  comparar?: () => void
}

/**
 * The compare button is drawn only when comparar is given. New rows come from novoPosto, and an
 * empty list is allowed, with a notice that the proposal then has no price.
 */
export const SecaoDosPostos = ({ form, mudar, cargos, aplicarModelo, comparar }: Props) => {
  // Returning [] drops an entry and returning the string keeps it, so flatMap filters and maps in
  // one pass. Active 'Vigia', inactive 'Porteiro' and a blank name give ['Vigia']. A missing ativo
  // counts as active, and the name is passed on as stored, not trimmed.
  const nomes = cargos.flatMap(({ nome, ativo }) => (ativo !== false && nome?.trim() ? nome : []))
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario
        id="postos"
        titulo="Os postos"
        descricao="Função, quantidade e escala: o preço sai daqui."
        acoes={
          <>
            {comparar && (
              <Botao variante="secundario" onClick={comparar}>
                Comparar escalas
              </Botao>
            )}
            <MenuDeAcoes
              rotulo="Partir de um modelo"
              itens={MODELOS_DE_PROPOSTA.map(modelo => ({
                id: modelo.id,
                rotulo: modelo.nome,
                descricao: modelo.descricao,
                // The closure keeps the model itself, so no lookup by id is needed on click.
                aoClicar: () => aplicarModelo(modelo),
              }))}
            />
          </>
        }
      >
        <ListaRepetivel
          itens={form.itens}
          mudar={itens => mudar({ itens })}
          novo={novoPosto}
          rotuloDeAdicionar="Adicionar posto"
          vazio="Nenhum posto: a proposta fica sem preço."
          minimo={LARGURA_ESTREITA}
          titulo={tituloDoPosto}
          campos={(posto, mudarPosto) => <CamposDoPosto posto={posto} mudar={mudarPosto} cargos={nomes} />}
        />
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
