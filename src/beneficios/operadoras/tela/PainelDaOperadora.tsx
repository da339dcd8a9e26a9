/*
 * Draws the open operator: its tabs with a sign of how complete each is, the content of the chosen
 * tab, and below it the missing items and warnings with links to their fields. Tab content mixes
 * generic sections, derived from the operator's field list, with blocks that exist only for 'vr'.
 * Editors work on the company's own data, while completeness, tests and preview look at the data
 * in effect, which may be the old shared set.
 */
import { CircleAlert, CircleCheck, CircleDashed, Clock, FileText, type LucideIcon, Truck } from 'lucide-react'
import { Link } from 'react-router'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { camposDe } from '../campos'
import { linkParaOsParametros } from '../destinoEmParametros'
import { type EstadoDaAba, type EstadoDaOperadora, estadoDaAba } from '../estadoDaOperadora'
import { ABAS_DA_OPERADORA, OPERADORAS } from '../operadoras'
import type { AbaDaOperadora, CodigoDaOperadora, DadosDaOperadora, ItemDaConferencia } from '../tipos'
import { EditorDoCampo } from './EditorDoCampo'
import { EscolhaDoModoDeCompra } from './EscolhaDoModoDeCompra'
import type { EdicaoDosDados } from './edicao'
import { CentrosDeCusto, LocalPadrao, OutrosLocais, PreviaDoArquivo, ProdutosDoContrato } from './partesDaVR'
import { TesteDaOperadora } from './pedidosTeste'
import { Secao } from './Secao'

/**
 * The icon is hidden from screen readers, so the text carries the state for those who cannot see
 * shape or colour.
 */
const SINAIS: Record<EstadoDaAba, [Icone: LucideIcon, cor: string, texto: string]> = {
  falta: [CircleAlert, 'text-red-600', '(falta)'],
  completa: [CircleCheck, 'text-emerald-600', '(completa)'],
  confirmar: [Clock, 'text-amber-600', '(a confirmar)'],
  opcional: [CircleDashed, 'text-slate-400', '(opcional)'],
}

function NomeDaAba({ aba, estado }: { aba: AbaDaOperadora; estado: EstadoDaAba }) {
  const [Icone, cor, texto] = SINAIS[estado]
  return (
    <span className="flex items-center gap-1.5">
      <Icone aria-hidden size={14} className={cor} />
      {ABAS_DA_OPERADORA[aba]} <span className="sr-only">{texto}</span>
    </span>
  )
}

interface Props extends EdicaoDosDados {
  empresaId: string
  layout: CodigoDaOperadora
  aba: AbaDaOperadora
  aoEscolherAba: (aba: AbaDaOperadora) => void
  /** Os que valem para a empresa: os dela, ou os antigos do ambiente. */
  efetivos: DadosDaOperadora
  estado: EstadoDaOperadora
}

function ConteudoDaAba({ layout, aba, efetivos, proprios, mudar }: Props) {
  // Only the company's own values go to the editors. Old shared values therefore do not fill the
  // fields, and an edit is never made on top of them unnoticed.
  const edicao = { proprios, mudar }
  const campos = camposDe(layout, aba)
  // The open tab when the operator is 'vr', null otherwise, so a single comparison below checks
  // both operator and tab.
  const daVR = layout === 'vr' ? aba : null
  // Sections come from the fields themselves, in order of first appearance: fields in sections A,
  // A, B give two blocks. The Set and the filter compare by identity, so fields of one section
  // must share the same object; two equal copies would draw two blocks with the same key.
  return (
    <>
      {daVR === 'entrega' && <LocalPadrao {...edicao} />}
      {[...new Set(campos.map(({ secao }) => secao))].map(secao => (
        <Secao key={secao.titulo} Icone={aba === 'entrega' ? Truck : FileText} {...secao}>
          <GradeDoFormulario>
            {campos
              .filter(campo => campo.secao === secao)
              .map(campo => (
                <EditorDoCampo key={campo.chave} campo={campo} layout={layout} {...edicao} />
              ))}
          </GradeDoFormulario>
        </Secao>
      ))}
      {aba === 'essencial' &&
        OPERADORAS[layout].sistemas.map(sistema => (
          <EscolhaDoModoDeCompra key={sistema} sistema={sistema} {...edicao} />
        ))}
      {aba === 'homologacao' && <TesteDaOperadora layout={layout} efetivos={efetivos} {...edicao} />}
      {daVR === 'essencial' && <ProdutosDoContrato {...edicao} />}
      {daVR === 'entrega' && <OutrosLocais {...edicao} />}
      {daVR === 'faturamento' && <CentrosDeCusto {...edicao} />}
      {daVR === 'homologacao' && <PreviaDoArquivo efetivos={efetivos} />}
    </>
  )
}

export function PainelDaOperadora(props: Props) {
  const { empresaId, layout, aba, aoEscolherAba, efetivos, estado } = props
  const { nome, abas } = OPERADORAS[layout]
  // Here aba and campo belong to the item and shadow the props, so the link opens the tab where
  // the field lives, not the one on screen. Items without a field show text alone. The text is
  // also the key, so it must not repeat within a list.
  const nota = (tom: 'erro' | 'atencao', itens: ItemDaConferencia[]) =>
    itens.length > 0 && (
      <NotaDoFormulario tom={tom}>
        {itens.map(({ texto, aba, campo }) => (
          <p key={texto}>
            {comInicialMaiuscula(texto)}{' '}
            {campo && (
              <Link
                replace
                to={linkParaOsParametros({ empresaId, operadora: layout, aba, campo })}
                className="whitespace-nowrap underline"
              >
                {tom === 'erro' ? 'Preencher agora' : 'Ver o campo'}
              </Link>
            )}
          </p>
        ))}
      </NotaDoFormulario>
    )
  // Every tab's sign is computed from the data in effect, not just that of the open one. The key
  // on the content remounts it on each tab change, so nothing typed into local state carries over
  // to the next tab.
  return (
    <section
      aria-label={`Dados na ${nome}`}
      className="flex flex-col gap-4 rounded-lg border border-slate-200 p-3 sm:p-4"
    >
      <Segmentos
        rotulo={`Assuntos da ${nome}`}
        valor={aba}
        aoMudar={aoEscolherAba}
        opcoes={abas.map(valor => ({
          id: valor,
          nome: <NomeDaAba aba={valor} estado={estadoDaAba(layout, valor, efetivos, estado)} />,
        }))}
      />
      <ConteudoDaAba key={aba} {...props} />
      {/* Embaixo: ao sumir enquanto se digita, a nota não tira o campo do lugar. */}
      {nota('erro', estado.faltas)}
      {nota('atencao', estado.avisos)}
    </section>
  )
}
