/*
 * Explains how one person's line for the month came out: what keeps it out of the order, the
 * amount to load, the reasoning, the rule applied and, for VT, the transport. The data all comes
 * from the line; Carga draws the amounts and seloDaRegra supplies the badge. Lists of reasons go
 * through Frases, which tidies them before drawing.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { Beneficio } from '../../compraDeBeneficio'
import { fichaDosBeneficios } from '../enderecos'
import { Carga } from './celulas'
import { seloDaRegra } from './linhas'
import type { LinhaDaCentral } from './pendencias'

/**
 * The Set drops repeated sentences, which lets the text itself serve as React key; filter(Boolean)
 * then removes null, undefined and empty ones. ['a', null, 'a'] draws one paragraph.
 */
const Frases = ({ frases }: { frases: readonly (string | null | undefined)[] }) =>
  [...new Set(frases)].filter(Boolean).map(frase => <p key={frase}>{frase}</p>)

interface Props {
  linha: LinhaDaCentral
  beneficio: Beneficio
  aoFechar: () => void
}

/**
 * A reason already listed among the pendencies is taken out of the account block, so it is not
 * read twice. The missing-card reason shows only when there is at least one pendency. The rule
 * block prefers porQueRecuo and falls back to the policy's porque when that is empty.
 */
export function PainelDaPessoa({ linha, beneficio, aoFechar }: Props) {
  const { func, posto, foraPorque, semCartao, pendencias, descontoCentavos } = linha
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={func.nome}
      subtitulo={[func.cargo, posto?.nome].filter(Boolean).join(' · ')}
      rodape={<LinkDeRota to={fichaDosBeneficios(func.id)}>Abrir a ficha</LinkDeRota>}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        {foraPorque && <Aviso gravidade="impede">Fora do pedido: {foraPorque}</Aviso>}
        {pendencias.length > 0 && (
          <Aviso>
            <Frases frases={[...pendencias, semCartao?.motivo]} />
          </Aviso>
        )}
        <BlocoDaJanela titulo="A carregar">
          <Carga linha={linha} />
          {descontoCentavos > 0 && <p>Desconto em folha: {formatarCentavos(descontoCentavos)}</p>}
        </BlocoDaJanela>
        <BlocoDaJanela titulo="A conta">
          <Frases
            frases={(beneficio === 'VT' ? [linha.explicacao, ...linha.porQue] : linha.porQue).filter(
              frase => !pendencias.includes(frase),
            )}
          />
        </BlocoDaJanela>
        <BlocoDaJanela titulo="Regra">
          <div>
            <Selo quebra {...seloDaRegra(linha)} />
          </div>
          <Frases frases={[linha.porQueRecuo || linha.compra.politica.resolucao.porque]} />
        </BlocoDaJanela>
        {beneficio === 'VT' && (
          <BlocoDaJanela titulo="Condução">
            <Frases frases={linha.temRota ? linha.trechos : [linha.origem]} />
          </BlocoDaJanela>
        )}
      </div>
    </Gaveta>
  )
}
