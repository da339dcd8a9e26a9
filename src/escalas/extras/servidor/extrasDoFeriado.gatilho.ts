/*
 * When the holiday settings of the 'dp' document change, works out the opening days of the posts
 * twice, with the settings before and after, and has acertarExtra settle only the extras whose day
 * went from open to closed or the reverse.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { FeriadosDoAmbiente } from '../../agenda/feriadosDosPostos'
import type { Extra, Posto } from '../../tipos'
import { type Expedientes, expedientesDosPostos } from '../../valendo/expedientes'
import { acertarExtra } from './acertarExtra'

type ParametrosDoDP = FeriadosDoAmbiente & object
/**
 * A field that is missing and one that is null come out alike, so passing from one to the other
 * does not set off the trigger.
 */
const feriadosDe = (config: ParametrosDoDP | null) =>
  [config?.feriadosExtras, config?.feriadosLocais, config?.localPadrao].map(valor => valor ?? null)

/** O feriado que só se escreve depois de publicada a semana, ou que se tira, nos postos que fecham nele. */
export default gatilho<ParametrosDoDP>({
  colecao: 'config',
  quando: ({ antes, depois }) => (depois ?? antes)!.id === 'dp' && !iguais(feriadosDe(antes), feriadosDe(depois)),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    // A change made on 15 March reaches back to 1 February; there is no upper limit, so future
    // days are included.
    const de = `${mesAnterior(diaNoFuso(em).slice(0, 7))}-01`
    const [postos, extras] = await Promise.all([
      banco.buscar<Posto>(caminhoDaColecao(ambiente, 'postos')),
      banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), { filtros: [['data', '>=', de]] }),
    ])
    // Both calendars use the same posts, so a difference between them can only come from the
    // settings.
    const [eram, sao] = [antes, depois].map(config => expedientesDosPostos({ postos, config })) as [
      Expedientes,
      Expedientes,
    ]
    for (const { id, postoId, data } of extras)
      if (eram.noDia(postoId, data).aberto !== sao.noDia(postoId, data).aberto)
        await acertarExtra(banco, ambiente, id, em)
  },
})
