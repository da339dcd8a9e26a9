const agoraDeVerdade = Date.now
let deslocamento

export function deslocarRelogio(ms) {
  if (deslocamento === undefined) {
    Date.now = () => agoraDeVerdade() + deslocamento
    globalThis.Date = new Proxy(Date, {
      construct: (Data, partes, classe) => Reflect.construct(Data, partes.length ? partes : [Date.now()], classe),
    })
  }
  deslocamento = ms
}
