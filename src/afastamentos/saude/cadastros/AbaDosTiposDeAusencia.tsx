/*
 * Shows a read-only reference of the absence types, one card per group and one line per type,
 * taken entirely from the constants in motivosDeAusencia. Motivo turns each entry into badges and
 * an explanatory sentence, with textoDoLimite wording the legal limit.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import {
  GRUPOS_DE_MOTIVOS,
  type LimiteLegal,
  MOTIVOS_DE_AUSENCIA,
  type MotivoDeAusencia,
} from '@/escalas/jornada/motivosDeAusencia'

/**
 * Each part appears only when its number is set. With dias 3, contagem 'corridos' and porAno 2 the
 * result is "até 3 dia(s) seguidos · 2 por ano"; with no limit the default {} gives an empty
 * string, and the badge is not drawn.
 */
const textoDoLimite = ({ dias, contagem, porAno, por12Meses, total }: LimiteLegal = {}): string =>
  [
    dias && `até ${dias} dia(s)${contagem === 'corridos' ? ' seguidos' : ''}`,
    porAno && `${porAno} por ano`,
    por12Meses && `${por12Meses} a cada 12 meses`,
    total && `${total} no total`,
  ]
    .filter(Boolean)
    .join(' · ')

function Motivo({ motivo }: { motivo: MotivoDeAusencia }) {
  const { rotulo, status, atestado, ajuda, baseLegal, comprovante } = motivo
  const limite = textoDoLimite(motivo.limite)
  // The final period of ajuda is removed because the legal basis may follow after a dash, and
  // because the paragraph adds its own period at the end.
  const explicacao = [ajuda?.replace(/\.$/, ''), baseLegal].filter(Boolean).join(' — ')
  const frases = [explicacao, comprovante && `Comprovante: ${comprovante}`].filter(Boolean)
  return (
    <li className="py-2.5 text-sm">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className="font-medium text-slate-900">{rotulo}</span>
        <Selo tom={status === 'Falta' ? 'grave' : 'ok'}>{status === 'Falta' ? 'desconta' : 'abonada'}</Selo>
        {limite && <Selo semPonto>{limite}</Selo>}
        {atestado && (
          <Selo tom="info" semPonto>
            {motivo.soDeHoras ? 'CID e profissional' : 'CID, profissional e a conta dos 15 dias'}
          </Selo>
        )}
      </div>
      {frases.length > 0 && <p className="mt-1 text-slate-600">{frases.join('. ')}.</p>}
    </li>
  )
}

/**
 * Cards follow the key order of GRUPOS_DE_MOTIVOS, and a type shows up only if its grupo equals
 * one of those keys.
 */
export const AbaDosTiposDeAusencia = () => (
  <>
    <p className="text-sm text-slate-600">
      Os tipos que a ficha (aba Ausências) oferece, com o que a lei garante. O limite <b>avisa</b> quem lança — não
      trava: a convenção ou a empresa podem dar mais.
    </p>
    {Object.entries(GRUPOS_DE_MOTIVOS).map(([grupo, titulo]) => (
      <Cartao key={grupo}>
        <CartaoTitulo>{titulo}</CartaoTitulo>
        <ul className="-mb-2 divide-y divide-slate-100 border-t border-slate-100">
          {MOTIVOS_DE_AUSENCIA.filter(motivo => motivo.grupo === grupo).map(motivo => (
            <Motivo key={motivo.id} motivo={motivo} />
          ))}
        </ul>
      </Cartao>
    ))}
  </>
)
