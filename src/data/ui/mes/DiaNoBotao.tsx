import { type Dia, diaDaSemana } from '../../calendario/dias'
import { competenciaPorExtenso, DIAS_DA_SEMANA } from '../../calendario/textos'

/**
 * O dia, no botão de um calendário: vê-se o número, e ouve-se a data inteira. O nome do botão é o que ele tem dentro, porque
 * quem o chama pela voz diz o que está à vista.
 */
export const DiaNoBotao = ({ dia }: { dia: Dia }) => (
  <>
    {Number(dia.slice(8))}
    <span className="sr-only">
      {` de ${competenciaPorExtenso(dia.slice(0, 7))}, ${DIAS_DA_SEMANA[diaDaSemana(dia)]}: `}
    </span>
  </>
)
